#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "UserWidgetExtension.generated.h"

class UUserWidget;

/** Something that user widgets of certain classes have besides, found by its class. */
UCLASS(Abstract, EditInlineNew, DefaultToInstanced)
class ENGINE_API UUserWidgetExtension : public UObject
{
	GENERATED_BODY()
};
