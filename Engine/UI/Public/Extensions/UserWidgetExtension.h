#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "UserWidgetExtension.generated.h"

class UUserWidget;

/** An object that extends a user widget. Other code finds it by its class. */
UCLASS(Abstract, EditInlineNew, DefaultToInstanced)
class ENGINE_API UUserWidgetExtension : public UObject
{
	GENERATED_BODY()
};
