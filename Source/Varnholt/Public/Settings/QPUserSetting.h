#pragma once

#include "Blueprints/QPCategory.h"
#include "Engine/DataAsset.h"
#include "Misc/Variant.h"
#include "UObject/SoftObjectPtr.h"
#include "QPUserSetting.generated.h"

class IQPOptionInterface;
class UQPUserSettingApplyType;

/** A page of the options menu, or a group on one. */
UCLASS()
class VARNHOLT_API UQPUserSettingCategory : public UQPCategory
{
	GENERATED_BODY()
};

/** What players may not do with an option. */
UENUM(meta = (Bitflags, UseEnumValuesAsMaskValuesInEditor = "true"))
enum class ESettingEditabilityDisqualifier : uint8
{
	USED_None = 0,
	/** Once changed, it stays so. */
	USED_NonReversible = 1 << 0
};
ENUM_CLASS_FLAGS(ESettingEditabilityDisqualifier)

/** How an option's value is chosen. The kind of the default value is the kind of the option. */
UCLASS(Abstract, EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPUserSetting_ValueSelector : public UObject
{
	GENERATED_BODY()
public:
	/** Empty when the first value that somebody chooses decides the kind. */
	virtual FVariant GetDefaultValue() const { return FVariant(); }
};

UCLASS()
class VARNHOLT_API UQPUserSetting_CheckBox : public UQPUserSetting_ValueSelector
{
	GENERATED_BODY()
public:
	FVariant GetDefaultValue() const override;

protected:
	UPROPERTY(EditDefaultsOnly)
	bool DefaultCheckBoxValue = false;
	/** By the platform's name. */
	UPROPERTY(EditDefaultsOnly)
	TMap<FString, bool> PlatformDefaultCheckBoxValues;
};

/** Shows another range than the one in which the value lies. */
UCLASS()
class VARNHOLT_API UQPUserSetting_Slider : public UQPUserSetting_ValueSelector
{
	GENERATED_BODY()
public:
	FVariant GetDefaultValue() const override;

protected:
	UPROPERTY(EditDefaultsOnly)
	float MinValue = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float MaxValue = 1.f;
	UPROPERTY(EditDefaultsOnly)
	float MinDisplayValue = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float MaxDisplayValue = 1.f;
	/** As it is shown. */
	UPROPERTY(EditDefaultsOnly)
	float DefaultSliderValue = 0.5f;
};

UCLASS()
class VARNHOLT_API UQPUserSetting_IntSelector : public UQPUserSetting_ValueSelector
{
	GENERATED_BODY()
public:
	FVariant GetDefaultValue() const override { return FVariant(Defaultvalue); }

protected:
	UPROPERTY(EditDefaultsOnly)
	int32 Defaultvalue = 0;
};

/** Describes one option: its id, its texts, who manages it, and when a change takes effect. Content. */
UCLASS()
class VARNHOLT_API UQPUserSetting : public UPrimaryDataAsset
{
	GENERATED_BODY()
public:
	UQPUserSetting();

	FVariant GetDefaultValue() const { return ValueSelector ? ValueSelector->GetDefaultValue() : FVariant(); }
	bool HasEditabilityDisqualifier(ESettingEditabilityDisqualifier disqualifiers) const
	{
		return EnumHasAnyFlags(ESettingEditabilityDisqualifier(EditabilityDisqualifiers), disqualifiers);
	}
	/** Who manages this option in that world; null when nobody does. */
	IQPOptionInterface* GetPrimaryOptionInterface(UWorld* world) const;

	/** Unique among the options of one manager, and the name of its console variable. */
	UPROPERTY(EditDefaultsOnly)
	FString StrId;
	/** Only for options of the player's own settings. */
	UPROPERTY(EditDefaultsOnly)
	bool UseCVar = false;
	UPROPERTY(EditDefaultsOnly)
	bool bRelevantForDedicatedServer = false;
	/** For those who read the console's help. */
	UPROPERTY(EditDefaultsOnly)
	FString DocString;
	UPROPERTY(EditDefaultsOnly)
	FText DisplayName;
	UPROPERTY(EditDefaultsOnly)
	FText ToolTip;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPUserSettingCategory> CategoryClass;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPUserSettingCategory> SubCategoryClass;
	/** Lower comes first. */
	UPROPERTY(EditDefaultsOnly)
	float MenuPriority = 0.f;
	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<UQPUserSettingApplyType> ApplyType;
	UPROPERTY(EditDefaultsOnly, Instanced)
	TObjectPtr<UQPUserSetting_ValueSelector> ValueSelector;
	/** Managers of this class have the option. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UObject> ManagerTypeAvailability;
	/** A set of ESettingEditabilityDisqualifier. */
	UPROPERTY(EditDefaultsOnly, meta = (Bitmask, BitmaskEnum = "ESettingEditabilityDisqualifier"))
	uint8 EditabilityDisqualifiers = 0;
	/** Stands below that one in the menu. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPUserSetting> SubOptionTo;
};
