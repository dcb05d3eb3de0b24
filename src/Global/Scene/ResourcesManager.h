// Loading layouts ahead of their first use, by the groups of the resource index "zq_res.xml". What the index
// lacks is loaded when it is first needed. Script modules are compiled in: they only count.
#pragma once

#include <string_view>

#include "core/callback.h"

namespace ResourcesManager {
// These queue a group of the index's files.
void loadXml(std::string_view group);
void loadScp(std::string_view group);
/// These queue the files whose path contains the name or, when exact, "/" and the name.
void loadXmlByName(std::string_view name, bool exact);
void loadScpByName(std::string_view name, bool exact);

/// Loads the whole queue at once.
void doStartLoadingListQuick(bool log);
/// Loads the queue in so many parts, one a frame. Calls progress(fraction loaded) after each, then done(). A
/// file that can't be loaded is reported and counts as loaded.
void doStartLoadingStep(int parts, Callback progress, Callback done);
}  // namespace ResourcesManager
