/*
 * Builds the message types at run time from a descriptor file and reads bodies into them by way of
 * their bytes.
 */
#include "finger/Schemas.h"

#include <google/protobuf/descriptor.pb.h>
#include <gtest/gtest.h>

#include <fstream>

Schemas::Schemas() {
  std::ifstream file(QUEN_PB_DESCRIPTORS, std::ios::binary);
  google::protobuf::FileDescriptorSet all;
  EXPECT_TRUE(all.ParseFromIstream(&file));
  for (const auto& schema : all.file()) EXPECT_TRUE(all_.BuildFile(schema)) << schema.name();
}

// The result must not outlive this object, whose factory holds its type. Reading is partial, so
// missing required fields don't stop it.
std::unique_ptr<google::protobuf::Message> Schemas::read(const Quen::Msg::SvrMsgBody& body) {
  std::unique_ptr<google::protobuf::Message> made(
      factory_.GetPrototype(all_.FindMessageTypeByName("Quen.Msg.SvrMsgBody"))->New());
  made->ParsePartialFromString(body.SerializePartialAsString());
  return made;
}
