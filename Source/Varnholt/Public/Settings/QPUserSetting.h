#pragma once

#include "Engine/DataAsset.h"
#include "Misc/Variant.h"
#include "Settings/QPOptionRowData.h"
#include "UObject/SoftObjectPtr.h"
#include "QPUserSetting.generated.h"

class IQPOptionInterface;
class UQPOptionsValueController;
class UQPUserSettingApplyType;
class UQPUserSettingCategory;
class UWorld;

/** Where menus leave an option out. */
UENUM(meta = (Bitflags, UseEnumValuesAsMaskValuesInEditor = "true"))
enum class ESettingVisiblityDisqualifier : uint8
{
	USAD_None = 0,
	/** Servers and single players. */
	USAD_NotOnServer = 1 << 0,
	USAD_NotOnClient = 1 << 1,
	USAD_NotInMainMenu = 1 << 2,
	USAD_NotInGame = 1 << 3,
	USAD_NotForVulkan = 1 << 4,
	USAD_DedicatedServerOnly = 1 << 5,
	/** Never in the game's own menus. */
	USAD_DedicatedServerUIOnly = 1 << 6
};
ENUM_CLASS_FLAGS(ESettingVisiblityDisqualifier)

/** What players may not do with an option. */
UENUM(meta = (Bitflags, UseEnumValuesAsMaskValuesInEditor = "true"))
enum class ESettingEditabilityDisqualifier : uint8
{
	USED_None = 0,
	/** Once changed, it stays so. */
	USED_NonReversible = 1 << 0
};
ENUM_CLASS_FLAGS(ESettingEditabilityDisqualifier)

/** How older content names the manager of an option. */
UENUM()
enum class EUserSettingManagers : uint8
{
	USM_OptionsMenu = 0,
	USM_Advanced = 1,
	USM_PhotoMode = 2,
	USM_None = 3
};

/** How an option's value is chosen. The kind of the default value is the kind of the option. */
UCLASS(Abstract, EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPUserSetting_ValueSelector : public UObject
{
	GENERATED_BODY()
public:
	/** The widget with which players choose. Null when the selector has none of its own. */
	virtual TSubclassOf<UQPOptionsValueController> GetValueSelectorWidgetClass() const;
	virtual EOptionType GetOptionType() const
		PURE_VIRTUAL(UQPUserSetting_ValueSelector::GetOptionType, return EOptionType::OT_Custom;);
	/** Empty when the first value that somebody chooses decides the kind. */
	virtual FVariant GetDefaultValue() const { return FVariant(); }
	/** The nearest value that players can choose. */
	virtual FVariant Limit(const FVariant& value) const { return value; }
};

UCLASS()
class VARNHOLT_API UQPUserSetting_CheckBox : public UQPUserSetting_ValueSelector
{
	GENERATED_BODY()
public:
	EOptionType GetOptionType() const override { return EOptionType::OT_Checkbox; }
	FVariant GetDefaultValue() const override;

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
	EOptionType GetOptionType() const override { return EOptionType::OT_Slider; }
	FVariant GetDefaultValue() const override;
	FVariant Limit(const FVariant& value) const override;

	UPROPERTY(EditDefaultsOnly)
	float MinValue = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float MaxValue = 1.f;
	UPROPERTY(EditDefaultsOnly)
	float MinDisplayValue = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float MaxDisplayValue = 1.f;
	UPROPERTY(EditDefaultsOnly)
	int32 MaxFractionalDigits = 1;
	UPROPERTY(EditDefaultsOnly)
	bool ShowZeroAsOff = false;
	/** As it is shown. */
	UPROPERTY(EditDefaultsOnly)
	float DefaultSliderValue = 0.5f;
};

/** One of some whole numbers, each with a name. */
UCLASS()
class VARNHOLT_API UQPUserSetting_IntSelector : public UQPUserSetting_ValueSelector
{
	GENERATED_BODY()
public:
	UQPUserSetting_IntSelector();
	TSubclassOf<UQPOptionsValueController> GetValueSelectorWidgetClass() const override;
	EOptionType GetOptionType() const override { return EOptionType::OT_IntegerSelection; }
	FVariant GetDefaultValue() const override { return FVariant(Defaultvalue); }

	UPROPERTY(EditDefaultsOnly)
	int32 Defaultvalue = 0;
	/** From low to ultra, unless content says otherwise. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FIntegerSelection> IntegerSelectionValues;
	/** The last one is what a mixture is called; nobody chooses it. */
	UPROPERTY(EditDefaultsOnly)
	bool BlockLastIndexFromManualSelection = false;
	/** With that one in force, nothing else can be chosen. */
	UPROPERTY(EditDefaultsOnly)
	bool LockLastIndexWhenSelected = false;
	UPROPERTY(EditDefaultsOnly)
	bool ShowAsDropdown = false;
};

/** One of an enum's entries, by its place. */
UCLASS()
class VARNHOLT_API UQPUserSetting_EnumSelector : public UQPUserSetting_ValueSelector
{
	GENERATED_BODY()
public:
	EOptionType GetOptionType() const override { return EOptionType::OT_IntegerSelection; }
	/** Empty when there is no such entry. */
	FVariant GetDefaultValue() const override;

	/** The entries' names. None when there is no such enum. */
	TArray<FString> GetEnumOptions() const;
	/** The index is left alone when there is no default. */
	TArray<FIntegerSelection> GetIntegerSelectionValues(int32& out_defaultIndex) const;

	UPROPERTY(EditDefaultsOnly)
	FString EnumAsString;
	UPROPERTY(EditDefaultsOnly)
	FString DefaultEnumValue;
};

/** By a widget that the description names. */
UCLASS()
class VARNHOLT_API UQPUserSetting_Custom : public UQPUserSetting_ValueSelector
{
	GENERATED_BODY()
public:
	TSubclassOf<UQPOptionsValueController> GetValueSelectorWidgetClass() const override;
	EOptionType GetOptionType() const override { return EOptionType::OT_Custom; }
};

/** Describes one option: its id, its texts, who manages it, when a change takes effect, and where menus show it. Content. */
UCLASS()
class VARNHOLT_API UQPUserSetting : public UPrimaryDataAsset
{
	GENERATED_BODY()
public:
	UQPUserSetting();
	void PostLoad() override;

	FVariant GetDefaultValue() const { return ValueSelector ? ValueSelector->GetDefaultValue() : FVariant(); }
	FVariant Limit(const FVariant& value) const { return ValueSelector ? ValueSelector->Limit(value) : value; }
	/** The widget with which players choose. Null when there is none. */
	TSubclassOf<UQPOptionsValueController> GetValueSelectorWidgetClass() const;
	FOptionRowData ToOptionRowData() const;
	/** Who manages this option in that world; null when nobody does. */
	IQPOptionInterface* GetPrimaryOptionInterface(UWorld* world) const;

	bool HasVisibilityDisqualifier(ESettingVisiblityDisqualifier disqualifiers) const
	{
		return EnumHasAnyFlags(ESettingVisiblityDisqualifier(VisibilityDisqualifiers), disqualifiers);
	}
	bool HasEditabilityDisqualifier(ESettingEditabilityDisqualifier disqualifiers) const
	{
		return EnumHasAnyFlags(ESettingEditabilityDisqualifier(EditabilityDisqualifiers), disqualifiers);
	}
	/** What speaks against options in the menus of that world. */
	static ESettingVisiblityDisqualifier GetVisibilityDisqualifiers(const UWorld* world);
	bool ShouldShowInCurrentConfig(ESettingVisiblityDisqualifier disqualifiers) const;
	bool ShouldShowInCurrentConfig(const UWorld* world) const
	{
		return ShouldShowInCurrentConfig(GetVisibilityDisqualifiers(world));
	}

	/** Unique among the options of one manager, and the name of its console variable. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FString StrId;
	/** Only for options of the player's own settings. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool UseCVar = false;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool bRelevantForDedicatedServer = false;
	/** For those who read the console's help. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FString DocString;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText DisplayName;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FText ToolTip;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSubclassOf<UQPUserSettingCategory> CategoryClass;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSubclassOf<UQPUserSettingCategory> SubCategoryClass;
	/** Lower comes first. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float MenuPriority = 0.f;
	/** For the content that shows it. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool IsSettingSessionWide = false;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSoftClassPtr<UQPUserSettingApplyType> ApplyType;
	UPROPERTY(EditDefaultsOnly, Instanced, BlueprintReadOnly)
	TObjectPtr<UQPUserSetting_ValueSelector> ValueSelector;
	/** Instead of the selector's widget. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSoftClassPtr<UQPOptionsValueController> CustomValueSelectorWidget;
	/** Managers of this class have the option. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSubclassOf<UObject> ManagerTypeAvailability;
	/** A set of ESettingVisiblityDisqualifier. */
	UPROPERTY(EditDefaultsOnly, meta = (Bitmask, BitmaskEnum = "ESettingVisiblityDisqualifier"))
	uint8 VisibilityDisqualifiers = 0;
	/** A set of ESettingEditabilityDisqualifier. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly, meta = (Bitmask, BitmaskEnum = "ESettingEditabilityDisqualifier"))
	uint8 EditabilityDisqualifiers = 0;
	/** Stands below that one in the menu. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UQPUserSetting> SubOptionTo;
	UPROPERTY(EditDefaultsOnly)
	EIncludeInBuilds ShowInBuilds = EIncludeInBuilds::IIB_Development;

private:
	/** Becomes ManagerTypeAvailability. */
	UPROPERTY()
	EUserSettingManagers ManagerAvailability = EUserSettingManagers::USM_None;
};
