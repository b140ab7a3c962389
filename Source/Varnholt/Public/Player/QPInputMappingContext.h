#pragma once

#include "InputMappingContext.h"
#include "UObject/SoftObjectPtr.h"
#include "QPInputMappingContext.generated.h"

/** An input context with a title in the menu of key bindings. Contexts that name it as their parent are enabled together with it. */
UCLASS(Config = Input)
class VARNHOLT_API UQPInputMappingContext : public UInputMappingContext
{
	GENERATED_BODY()
public:
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText mDisplayName;
	/** Contexts with lower values come first. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mMenuPriority = 0.f;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSoftObjectPtr<UQPInputMappingContext> mParentContext;
};
