#include "UI/Teach/TeachingTalk.h"

#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "UI/Talk/WndTalking.h"

void _talking(Speaker speaker, std::string_view text, std::function<void()> ended,
              std::optional<double> talkTime) {
  auto& partner = GlobalData.m_tNPCTalkInfo;
  if (speaker == Speaker::Pet)
    partner = {"2008", std::string(LangMgr::get("TEXT_NEWTEACHING_PETNAME")), "npc/halfbody_npc032.png", {}};
  if (speaker == Speaker::Genie)
    partner = {"3000", std::string(LangMgr::get("TEXT_NEWTEACHING_GENIUS_NAME")), "npc/ico_jxw001.png", {}};
  WndTalking::open(
      Talk{.lines = {{speaker == Speaker::Soldier, std::string(LangMgr::get(text))}},
           .ended =
               [ended = std::move(ended)](bool) {
                 GlobalData.m_tNPCTalkInfo.reset();  // a town's people take no notice while it is set
                 ended();
               },
           .talkTime = talkTime});
}
