#pragma once

#include "CoreMinimal.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPWidgetChild.generated.h"

class UUserWidget;
class UWidget;
class UWidgetTree;

/** One of the widgets inside a user widget, by its name there. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPWidgetChild
{
	GENERATED_BODY()

	FQPWidgetChild() = default;
	FQPWidgetChild(const UUserWidget* owner, FName name);

	/** Looks it up anew. Null when the tree has no such widget. */
	UWidget* Resolve(const UWidgetTree* tree);

	UPROPERTY(EditAnywhere)
	FName WidgetName;
	/** What the last look-up found. */
	UPROPERTY(Transient)
	TWeakObjectPtr<UWidget> WidgetPtr;
};
