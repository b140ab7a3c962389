#pragma once

#include "Containers/Map.h"
#include "Engine/DeveloperSettings.h"
#include "Internationalization/Text.h"
#include "Math/Color.h"
#include "Math/Vector.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "SettingsTypes.generated.h"

// Settings with all types of values that configuration files contain

UENUM()
enum class ETestLevel : uint8
{
	Low,
	High,
};

USTRUCT()
struct FTestShortcuts
{
	GENERATED_BODY()

	UPROPERTY()
	TMap<FName, FVector> Places;
	UPROPERTY()
	int32 Count = 3;
};

UCLASS(Config = Game)
class UTestSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	UPROPERTY(Config)
	int32 Number = 5;
	UPROPERTY(Config)
	bool bOn = false;
	UPROPERTY(Config)
	FString Words = TEXT("none");
	UPROPERTY(Config)
	ETestLevel Level = ETestLevel::Low;
	UPROPERTY(Config)
	FLinearColor Colour = FLinearColor(0, 0, 0);
	UPROPERTY(Config)
	TSubclassOf<UObject> Type;
	UPROPERTY(Config)
	TSoftObjectPtr<UObject> Soft;
	UPROPERTY(Config)
	int32 Sizes[3] = {1, 2, 3};
	UPROPERTY(Config)
	TArray<FString> Lines = {TEXT("built in")};
	UPROPERTY(Config)
	TArray<FTestShortcuts> Shortcuts;
	UPROPERTY(Config)
	TMap<FString, int32> Options;
	UPROPERTY(Config)
	TMap<FSoftObjectPath, FTestShortcuts> ByPath;
	UPROPERTY(GlobalConfig)
	int32 Shared = 1;
	UPROPERTY()
	int32 Unsaved = 1;
};

UCLASS()
class UTestDerivedSettings : public UTestSettings
{
	GENERATED_BODY()
};
