/*
 * Collects files of the resource index in one shared queue and then loads them, either at once or
 * spread over frames. The load functions only add to the queue; nothing is loaded until one of the
 * two start functions takes it over. Both empty the queue as they take it, so files queued later
 * belong to the next start.
 */
#include "Global/Scene/ResourcesManager.h"

#include <algorithm>
#include <string>
#include <vector>

#include "Global/Debug/DebugUnit.h"
#include "core/error.h"
#include "platform/io/files.h"
#include "platform/io/xml.h"
#include "platform/ui/scheduler.h"
#include "platform/ui/uisystem.h"

namespace {

// isLayout is true for the kind "xml"; any other kind counts as a script.
struct File {
  std::string path, group;
  bool isLayout;
};

std::vector<File> queue;

std::vector<File> readIndex() {
  std::vector<File> files;
  auto index = parseXml(HXFileUtil::getFileContent("zq_res.xml").value_or(""));
  if (!index) {
    klog("no resource index");
    return files;
  }
  for (const XmlNode& node : index->children)
    files.push_back(
        {std::string(node.get("path")), std::string(node.get("group")), node.get("kind") == "xml"});
  return files;
}

template <class Wanted>
void enqueue(bool layouts, Wanted wanted) {
  // The index is read on first use and kept for the run, also when it came out empty. As a static
  // of a template, it exists once for each type of filter.
  static const std::vector<File> index = readIndex();
  std::copy_if(index.begin(), index.end(), std::back_inserter(queue),
               [&](const File& file) { return file.isLayout == layouts && wanted(file); });
}

void enqueueGroup(bool layouts, std::string_view group) {
  enqueue(layouts, [&](const File& file) { return file.group == group; });
}

void enqueueByName(bool layouts, std::string_view name, bool exact) {
  // Even an exact name fixes only the beginning: "Bag" finds "ui/Bag.xml" and "ui/BagList.xml",
  // but not "ui/WndBag.xml".
  std::string part = (exact ? "/" : "") + std::string(name);
  enqueue(layouts, [&](const File& file) { return file.path.find(part) != file.path.npos; });
}

void load(const File& file) {
  // Scripts fall through without any work, yet they take their place in the progress.
  if (file.isLayout && !HXUISystem::loadUIFile(file.path)) reportError("can't load " + file.path);
}

struct StagedLoading : Shared {
  std::vector<File> files;
  size_t loaded = 0, perFrame = 1;
  Callback progress, done;
  int schedule = 0;

  void step() {
    size_t end = std::min(loaded + perFrame, files.size());
    while (loaded < end) load(files[loaded++]);
    bool ended = loaded == files.size();
    if (ended) Scheduler::unschedule(schedule);
    // An empty list would divide zero by zero, so it is reported as complete.
    progress(files.empty() ? 1.0 : static_cast<double>(loaded) / static_cast<double>(files.size()));
    if (ended) done();
  }
};

}  // namespace

void ResourcesManager::loadXml(std::string_view group) { enqueueGroup(true, group); }
void ResourcesManager::loadScp(std::string_view group) { enqueueGroup(false, group); }
void ResourcesManager::loadXmlByName(std::string_view name, bool exact) { enqueueByName(true, name, exact); }
void ResourcesManager::loadScpByName(std::string_view name, bool exact) { enqueueByName(false, name, exact); }

void ResourcesManager::doStartLoadingListQuick(bool log) {
  for (const File& file : std::exchange(queue, {})) {
    if (log) klog("load", file.path);
    load(file);
  }
}

void ResourcesManager::doStartLoadingStep(int parts, Callback progress, Callback done) {
  check(parts > 0, "ResourcesManager:doStartLoadingStep needs a number of parts");
  auto loading = make<StagedLoading>();
  loading->files = std::exchange(queue, {});
  // Rounded up, so that the parts suffice: 10 files in 4 parts give (10 + 3) / 4 = 3 a frame,
  // loaded as 3, 3, 3 and 1. Rounding can also save frames: 5 files in 4 parts load as 2, 2 and 1.
  // The minimum of 1 matters only for an empty queue, which still gets one step and so its done().
  loading->perFrame = std::max<size_t>((loading->files.size() + parts - 1) / parts, 1);
  loading->progress = std::move(progress);
  loading->done = std::move(done);
  loading->schedule = Scheduler::schedule(callback([loading] { loading->step(); }), 0);
}
