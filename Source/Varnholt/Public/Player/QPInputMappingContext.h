#pragma once

#include "InputMappingContext.h"
#include "UObject/SoftObjectPtr.h"
#include "QPInputMappingContext.generated.h"

/** The keys of a situation, as the menu of keys shows them. Contexts of content that name a parent come and go with it. */
UCLASS(Config = Input)
class VARNHOLT_API UQPInputMappingContext : public UInputMappingContext
{
	GENERATED_BODY()
public:
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FText mDisplayName;
	/** Lower ones come first. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mMenuPriority = 0.f;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSoftObjectPtr<UQPInputMappingContext> mParentContext;
};
