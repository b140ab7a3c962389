#pragma once

#include "Components/Widget.h"
#include "UserWidget.generated.h"

/** A widget that content builds out of others. */
UCLASS(Abstract, Blueprintable)
class ENGINE_API UUserWidget : public UWidget
{
	GENERATED_BODY()
};
