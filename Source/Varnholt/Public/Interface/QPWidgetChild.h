#pragma once

#include "CoreMinimal.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPWidgetChild.generated.h"

class UUserWidget;
class UWidget;
class UWidgetTree;

/** Refers to a widget inside a user widget by its name. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPWidgetChild
{
	GENERATED_BODY()

	FQPWidgetChild() = default;
	FQPWidgetChild(const UUserWidget* owner, FName name);

	/** Looks up the widget by its name. Null if the tree does not contain it. */
	UWidget* Resolve(const UWidgetTree* tree);

	UPROPERTY(EditAnywhere)
	FName WidgetName;
	/** Result of the last lookup. */
	UPROPERTY(Transient)
	TWeakObjectPtr<UWidget> WidgetPtr;
};
