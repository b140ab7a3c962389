#pragma once

#include "Components/Widget.h"
#include "Templates/Casts.h"
#include "Templates/SubclassOf.h"
#include "UObject/ObjectGlobals.h"
#include "WidgetTree.generated.h"

UCLASS(EditInlineNew)
class ENGINE_API UWidgetTree : public UObject
{
	GENERATED_BODY()

public:
	/** Returns null if there is no such widget. Widgets inside nested user widgets are not found. */
	UWidget* FindWidget(const FName& name) const;
	template <typename T>
	T* FindWidget(const FName& name) const
	{
		return Cast<T>(FindWidget(name));
	}
	/** Visits parents before their children. Does not visit the widgets inside nested user widgets. */
	void ForEachWidget(TFunctionRef<void(UWidget*)> visit) const;
	template <typename T>
	T* ConstructWidget(TSubclassOf<UWidget> type = T::StaticClass(), FName name = NAME_None)
	{
		return NewObject<T>(this, type, name);
	}

	/** Sets the links between slots, panels and contents. Needed after the tree was loaded from a content file. */
	void JoinSlots();

	UPROPERTY(EditAnywhere, Instanced)
	TObjectPtr<UWidget> RootWidget;
};
