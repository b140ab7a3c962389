#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "Widget.generated.h"

/** An element of the user interface, as content and scripts know it. */
UCLASS(Abstract, EditInlineNew)
class ENGINE_API UWidget : public UObject
{
	GENERATED_BODY()
};
