/*
 * Checks the job queue with its restart and shutdown, the loading of a dictionary on the pool, and
 * logging from several threads at once. Jobs are shared pointers whose state moves from Created to
 * Queued, Running and Done, and the tests steer by that state instead of sleeping. The first two
 * tests have pools of their own with one worker, while the loader uses g_threadPool.
 */
#include <thread>

#include "TablesTest.h"
#include "module/model/QNDictionary.h"
#include "module/model/QNThreadPool.h"

using WorkerThread = TablesTest;

namespace {

std::shared_ptr<IJob> call(std::function<void()> work) { return std::make_shared<QNThreadRunning>(std::move(work)); }

// There is no time limit here: a job that never gets to Done hangs the test instead of failing it.
void waitFor(const IJob& job) {
  while (job.State() != EJobState::Done) std::this_thread::yield();
}

}  // namespace

TEST_F(WorkerThread, DoesJobsInOrderAndIsStartedAgain) {
  for (int round = 0; round < 3; ++round) {
    QNThreadPool pool;
    std::string order;
    const auto first = call([&] { order += "1"; });
    EXPECT_EQ(first->State(), EJobState::Created);
    pool.MyAddJob(first);
    EXPECT_EQ(first->State(), EJobState::Queued);
    const auto last = call([&] { order += "2"; });
    pool.MyAddJob(last);
    pool.Init(1);
    // With one worker, the last job being done means the first is too, so order can be read here
    // without a lock.
    waitFor(*last);
    EXPECT_EQ(order, "12");
    pool.Release();
    pool.Init(1);
    const auto late = call([&] { order += "3"; });
    pool.MyAddJob(late);
    waitFor(*late);
    EXPECT_EQ(order, "123");
  }  // ends while its thread waits
}

TEST_F(WorkerThread, ForgetsWhatNobodyWaitsFor) {
  QNThreadPool pool;
  pool.Init(1);
  std::atomic<bool> go = false;
  std::atomic<int> done = 0;
  std::weak_ptr<IJob> unwatched;
  {
    const auto job = call([&] {
      while (!go) std::this_thread::yield();
      ++done;
    });
    unwatched = job;
    pool.MyAddJob(job);
  }
  while (unwatched.lock()->State() != EJobState::Running) std::this_thread::yield();
  // Held here and by the queue, so its use count falls to 1 when Release lets go of it; the opener
  // captures it by reference and adds none.
  const auto never = call([&] { done += 10; });
  pool.MyAddJob(never);
  std::thread opener([&] {
    while (never.use_count() > 1) std::this_thread::yield();  // until Release has cleared the queue
    go = true;
  });
  pool.Release();  // waits for the job at work, not for the next
  opener.join();
  EXPECT_EQ(done, 1);
  EXPECT_TRUE(unwatched.expired());
  EXPECT_EQ(never->State(), EJobState::Queued);
}

TEST_F(WorkerThread, LoadsADictionary) {
  makeModel();
  const auto job = std::make_shared<QNLoadPBD>("xml/GlobalParam.pbd");
  const auto missing = std::make_shared<QNLoadPBD>("xml/none.pbd");
  EXPECT_EQ(job->result(), nullptr);
  g_threadPool.MyAddJob(job);
  g_threadPool.MyAddJob(missing);
  waitFor(*missing);
  ASSERT_TRUE(job->result());
  EXPECT_EQ(job->result()->getChildDictValueForKey("PercentBase", "value"), "10000");
  EXPECT_EQ(missing->result(), nullptr);
}

TEST_F(WorkerThread, EverybodyMayLog) {
  makeModel();
  forgetLog();
  QNModel::forgetLogFilter();  // all threads want it at once
  std::vector<std::thread> threads;
  for (int i = 0; i < 8; ++i) {
    // Thread 2 writes its number and fifty times c, so a line that is lost or mixed with another's
    // makes a count differ from 100.
    threads.emplace_back([i] {
      for (int n = 0; n < 100; ++n) QNModel::writeToLogFile("thread %d says %s", i, std::string(50, 'a' + i).c_str());
    });
  }
  for (std::thread& thread : threads) thread.join();
  for (int i = 0; i < 8; ++i) {
    EXPECT_EQ(logged("thread " + std::to_string(i) + " says " + std::string(50, 'a' + i)), 100u);
  }
}
