#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "engine/base/Callback.h"
#include "engine/base/Ref.h"

class QNDictionary;

enum class EJobState { Created, Queued, Running, Done };

// Work for a thread of the pool. Whoever submits a job polls its state, from the main thread and as long as it likes:
// job and submitter don't have to wait for each other's end. What `Run` writes may be read once the state is Done.
class IJob {
 public:
  virtual ~IJob() = default;
  virtual void Run() = 0;
  virtual std::string Str() const = 0;  // its name for the log

  EJobState State() const { return state_; }
  void State(EJobState state) { state_ = state; }

 private:
  std::atomic<EJobState> state_ = EJobState::Created;
};

// Calls a function, if its target still lives. The target is held meanwhile, so a node must outlast its job.
class QNThreadRunning : public IJob {
 public:
  explicit QNThreadRunning(engine::Callback<> call) : call_(std::move(call)) {}
  void Run() override { call_(); }
  std::string Str() const override { return "QNThreadRunning"; }

 private:
  const engine::Callback<> call_;
};

// Loads one dictionary table.
class QNLoadPBD : public IJob {
 public:
  explicit QNLoadPBD(std::string path);
  ~QNLoadPBD() override;
  void Run() override;
  std::string Str() const override { return path_; }
  const QNDictionary* result() const;  // null before the job is done, and for a file that can't be read

 private:
  const std::string path_;
  engine::Ptr<QNDictionary> result_;
};

// A few threads that work off jobs in the order in which they came. The game has one pool with one thread, for what
// would hold up the drawing: loading the tables.
class QNThreadPool {
 public:
  ~QNThreadPool() { Release(); }

  void Init(int count);
  void MyAddJob(std::shared_ptr<IJob> job);
  // Ends the threads, each after the job it is at. Jobs still waiting are forgotten.
  void Release();

 private:
  void ThreadFun(const std::string& name);

  std::mutex mutex_;  // guards the next two
  std::deque<std::shared_ptr<IJob>> jobs_;
  bool stopping_ = false;
  std::condition_variable wakeUp_;
  std::vector<std::thread> threads_;
};

extern QNThreadPool g_threadPool;
