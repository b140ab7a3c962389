#pragma once

#include "Engine/DeveloperSettings.h"
#include "GameplayTagContainer.h"
#include "UObject/SoftObjectPtr.h"
#include "QPInputSettings.generated.h"

class UInputAction;

/** Which action of the content code means by a tag. */
USTRUCT()
struct FInputActionTagBinding
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FGameplayTag GameplayTag;
	UPROPERTY(EditAnywhere)
	FSoftObjectPath ObjectPath;
};

/** How code finds input actions without naming assets. */
UCLASS(Config = Input, DefaultConfig)
class VARNHOLT_API UQPInputSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	UQPInputSettings();
	static const UQPInputSettings* Get();

	/** Null for a tag that has none. */
	UFUNCTION(BlueprintPure)
	UInputAction* GetInputActionForTag(FGameplayTag Tag) const;

private:
	UPROPERTY(EditAnywhere, Config)
	TArray<FInputActionTagBinding> mInputActionTagBindings;
};
