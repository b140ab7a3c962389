#pragma once

#include "GameFramework/PlayerInput.h"
#include "UObject/SoftObjectPtr.h"
#include "InputSettings.generated.h"

UCLASS(Config = Input, DefaultConfig)
class ENGINE_API UInputSettings : public UObject
{
	GENERATED_BODY()

public:
	static UInputSettings* GetInputSettings();
	/** Return the classes from the configuration. If none are configured, return classes that support input actions. */
	static UClass* GetDefaultPlayerInputClass();
	static UClass* GetDefaultInputComponentClass();

	UPROPERTY(Config, EditAnywhere)
	TArray<FInputAxisConfigEntry> AxisConfig;
	UPROPERTY(Config, EditAnywhere)
	bool bEnableMouseSmoothing = true;
	UPROPERTY(Config, EditAnywhere)
	TSoftClassPtr<UPlayerInput> DefaultPlayerInputClass;
	UPROPERTY(Config, EditAnywhere)
	TSoftClassPtr<class UInputComponent> DefaultInputComponentClass;
};
