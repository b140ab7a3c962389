#pragma once

#include "Components/Widget.h"
#include "Templates/Casts.h"
#include "Templates/SubclassOf.h"
#include "UObject/ObjectGlobals.h"
#include "WidgetTree.generated.h"

/** The widgets of which a user widget consists. */
UCLASS(EditInlineNew)
class ENGINE_API UWidgetTree : public UObject
{
	GENERATED_BODY()

public:
	/** Null when there is none of that name. User widgets in the tree have names of their own inside. */
	UWidget* FindWidget(const FName& name) const;
	template <typename T>
	T* FindWidget(const FName& name) const
	{
		return Cast<T>(FindWidget(name));
	}
	/** Parents before their children. User widgets are not entered. */
	void ForEachWidget(TFunctionRef<void(UWidget*)> visit) const;
	template <typename T>
	T* ConstructWidget(TSubclassOf<UWidget> type = T::StaticClass(), FName name = NAME_None)
	{
		return NewObject<T>(this, type, name);
	}

	/** Lets slots that content declares know who is above and below them. */
	void JoinSlots();

	UPROPERTY(EditAnywhere, Instanced)
	TObjectPtr<UWidget> RootWidget;
};
