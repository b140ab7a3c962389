#include "Interface/QPWidgetChild.h"

#include "Blueprint/UserWidget.h"
#include "Blueprint/WidgetTree.h"

FQPWidgetChild::FQPWidgetChild(const UUserWidget* owner, FName name) : WidgetName(name)
{
	Resolve(owner ? owner->WidgetTree.Get() : nullptr);
}

UWidget* FQPWidgetChild::Resolve(const UWidgetTree* tree)
{
	WidgetPtr = tree && !WidgetName.IsNone() ? tree->FindWidget(WidgetName) : nullptr;
	return WidgetPtr.Get();
}
