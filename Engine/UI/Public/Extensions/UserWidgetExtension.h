#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "UserWidgetExtension.generated.h"

class UUserWidget;

/** An additional object of a user widget, which is found by its class. */
UCLASS(Abstract, EditInlineNew, DefaultToInstanced)
class ENGINE_API UUserWidgetExtension : public UObject
{
	GENERATED_BODY()
};
