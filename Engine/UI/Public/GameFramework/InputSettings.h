#pragma once

#include "GameFramework/PlayerInput.h"
#include "UObject/SoftObjectPtr.h"
#include "InputSettings.generated.h"

/** What the project says of input: read from the input configuration. */
UCLASS(Config = Input, DefaultConfig)
class ENGINE_API UInputSettings : public UObject
{
	GENERATED_BODY()

public:
	static UInputSettings* GetInputSettings();
	/** The project's classes, else those that know actions. */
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
