/*
 * Runs jobs on threads that share one queue. MyAddJob puts a job at the back and wakes a thread;
 * ThreadFun takes it from the front, runs it unlocked and marks it Done, which its submitter polls
 * for. Release stops and joins the threads, after which Init may start new ones.
 */
#include "module/model/QNThreadPool.h"

#include <utility>

#include "QNModel.h"
#include "module/model/QNDictionary.h"

QNThreadPool g_threadPool;

QNLoadPBD::QNLoadPBD(std::string path) : path_(std::move(path)) {}
QNLoadPBD::~QNLoadPBD() = default;
void QNLoadPBD::Run() { result_ = QNDictionary::createWithPbd(path_); }
// Until Done the worker may still be writing result_, so the state has to be asked first.
const QNDictionary* QNLoadPBD::result() const { return State() == EJobState::Done ? result_.get() : nullptr; }

void QNThreadPool::Init(int count) {
  for (int i = 1; i <= count; ++i) {
    threads_.emplace_back([this, name = "workthread" + std::to_string(i)] { ThreadFun(name); });
  }
}

void QNThreadPool::MyAddJob(std::shared_ptr<IJob> job) {
  if (QNModel::breakIf(!job)) return;
  {
    const std::lock_guard lock(mutex_);
    QNModel::writeToLogFile("add job %s\n", job->Str().c_str());
    // Set before the lock is let go: a worker could otherwise have set Running already, and Queued
    // would overwrite it.
    job->State(EJobState::Queued);
    jobs_.push_back(std::move(job));
  }
  wakeUp_.notify_one();
}

void QNThreadPool::Release() {
  {
    const std::lock_guard lock(mutex_);
    stopping_ = true;
    jobs_.clear();
  }
  wakeUp_.notify_all();
  // Joined without the mutex, which each thread needs to see stopping_ and end.
  for (std::thread& thread : threads_) thread.join();
  threads_.clear();
  stopping_ = false;  // ready to be started again
}

void QNThreadPool::ThreadFun(const std::string& name) {
  std::unique_lock lock(mutex_);
  while (!stopping_) {
    if (jobs_.empty()) {
      QNModel::writeToLogFile("%s wait condition\n", name.c_str());
      wakeUp_.wait(lock, [this] { return stopping_ || !jobs_.empty(); });
      QNModel::writeToLogFile("%s condition is satisfied\n", name.c_str());
      // Back to the loop's condition, since the wake-up may mean the stop and not a job.
      continue;
    }
    std::shared_ptr<IJob> job = std::move(jobs_.front());
    jobs_.pop_front();
    lock.unlock();

    QNModel::writeToLogFile("%s begin to do job %s\n", name.c_str(), job->Str().c_str());
    job->State(EJobState::Running);
    {
      // Closed before the state becomes Done, so its clean-up happens on this thread while the
      // submitter still waits.
      const engine::ReleasePool pool;
      job->Run();
    }
    const std::string what = job->Str();
    job->State(EJobState::Done);
    QNModel::writeToLogFile("%s has finished job %s\n", name.c_str(), what.c_str());
    job.reset();  // its end may take a while, too
    lock.lock();
  }
}
