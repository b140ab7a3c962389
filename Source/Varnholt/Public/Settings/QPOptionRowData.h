#pragma once

#include "CoreMinimal.h"
#include "Settings/QPIncludeInBuilds.h"
#include "Templates/SubclassOf.h"
#include "UObject/Class.h"
#include "QPOptionRowData.generated.h"

class UQPOptionsValueController;

/** How an option's value is chosen. */
UENUM(BlueprintType)
enum class EOptionType : uint8
{
	OT_Checkbox = 0,
	OT_Slider = 1,
	OT_IntegerSelection = 2,
	OT_FloatSelection = 3,
	/** The option is set with a widget of its own. */
	OT_Custom = 4
};

UENUM(BlueprintType)
enum class EOptionNetmodeType : uint8
{
	ONT_ServerAndClient = 0,
	ONT_OnlyServer = 1,
	ONT_OnlyClient = 2
};

UENUM(BlueprintType)
enum class EOptionGamemodeType : uint8
{
	OGT_Always = 0,
	OGT_OnlyInMainMenu = 1,
	OGT_OnlyInGame = 2
};

UENUM(BlueprintType)
enum class EOptionRHIType : uint8
{
	ORT_Always = 0,
	ORT_DisableForVulkan = 1
};

/** An integer that players can choose, with its name. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FIntegerSelection
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FText Name;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	int32 Value = 0;
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FFloatSelection
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FText Name;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float Value = 0.f;
};

/** All data that a menu row needs about an option. Used for rows that Blueprints create without a UQPUserSetting. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FOptionRowData
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FText OptionName;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FText Tooltip;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EOptionType OptionType = EOptionType::OT_Checkbox;
	/** ID of the option (UQPUserSetting::StrId), often the name of a console variable. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FString ConsoleVariable;

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool DefaultCheckBoxValue = false;

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float MinValue = 0.f;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float MaxValue = 0.f;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float MinDisplayValue = 0.f;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float MaxDisplayValue = 0.f;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	int32 MaxFractionalDigits = 0;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool ShowZeroAsOff = false;
	/** Default value in display units, between MinDisplayValue and MaxDisplayValue. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float DefaultSliderValue = 0.f;

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<FIntegerSelection> IntegerSelectionValues;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TArray<FFloatSelection> FloatSelectionValues;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	int32 DefaultSelectionIndex = 0;
	/** True if players cannot choose the last entry. The game selects it when no other entry fits. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool BlockLastIndexFromManualSelection = false;

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TSubclassOf<UQPOptionsValueController> CustomWidgetClass;

	// Conditions for showing the row, checked by Blueprints

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EOptionNetmodeType NetmodeAvailability = EOptionNetmodeType::ONT_ServerAndClient;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EOptionGamemodeType GamemodeAvailability = EOptionGamemodeType::OGT_Always;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EOptionRHIType RHIAvailability = EOptionRHIType::ORT_Always;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EIncludeInBuilds BuildAvailability = EIncludeInBuilds::IIB_PublicBuilds;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool SubOption = false;
};
