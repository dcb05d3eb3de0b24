// Actions as layouts and descriptions write them: <Sequence loop="true"><DelayTime
// duration="0.2"/><Hide/></Sequence>
#pragma once

#include "platform/ui/action.h"
#include "platform/ui/description.h"

class ActionDescription {
 public:
  static bool isAction(const XmlNode& node);
  explicit ActionDescription(const XmlNode& node);
  Ref<HXUIAction> create() const;

 private:
  Description<HXUIAction> own_;
  std::vector<ActionDescription> steps_;
};
