#include "script/DelegateFactory.h"

#include "base/Format.h"
#include "engine/AsyncOperation.h"
#include "script/CallbackTypes.h"
#include "script/ScriptDelegate.h"
#include "ui/package/PointerEventData.h"

std::map<const base::TypeInfo*, DelegateFactory::DelegateCreate> DelegateFactory::dict;

template <class D>
static std::shared_ptr<script::ScriptCallback> Create(const ScriptRef& function, const ScriptRef& self,
                                                      bool withSelf) {
    return std::make_shared<script::DelegateValue<D>>(script::MakeDelegate<D>(function, self, withSelf));
}

template <class... D>
static void RegisterAll(TypeList<D...>) {
    DelegateFactory::dict = {{&script::DelegateTraits<D>::Info, &Create<D>}...};
}

void DelegateFactory::Register() { RegisterAll(CallbackTypes{}); }

void DelegateFactory::Require(const base::TypeInfo& type) {
    if (!dict.contains(&type)) throw ScriptError(base::Format("Delegate {0} not register", type.fullName));
}

std::shared_ptr<script::ScriptCallback> DelegateFactory::CreateDelegate(const base::TypeInfo& type,
                                                                        const ScriptRef& function) {
    Require(type);
    return dict[&type](function, {}, false);
}
