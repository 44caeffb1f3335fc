#pragma once

class CCSvrMsg;
class QNModel;

// Brings what the server sent to the managers that hold the data of the logged-in role. The order in which they are
// offered a message is fixed: one manager may read what another has just taken in. It needs no scene.
//
// To connect a manager add its row to `forScene` or `forManagers` (MessageDelivery.cpp); it says which function takes
// the messages. Each manager is offered every message and passes over those that aren't its own.
namespace messageDelivery {

// Everything that has come, in order; the main scene calls it once a frame.
void deliver(QNModel& model);

// One message of `receivedIds::mainScene` and one of `receivedIds::managers`.
void deliverToScene(QNModel& model, CCSvrMsg& message);
void deliverToManagers(QNModel& model, CCSvrMsg& message);

}  // namespace messageDelivery
