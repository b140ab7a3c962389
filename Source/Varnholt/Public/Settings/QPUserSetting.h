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

/** Conditions under which menus hide an option. Flags. */
UENUM(meta = (Bitflags, UseEnumValuesAsMaskValuesInEditor = "true"))
enum class ESettingVisiblityDisqualifier : uint8
{
	USAD_None = 0,
	/** Hidden on servers and in single-player games. */
	USAD_NotOnServer = 1 << 0,
	USAD_NotOnClient = 1 << 1,
	USAD_NotInMainMenu = 1 << 2,
	USAD_NotInGame = 1 << 3,
	USAD_NotForVulkan = 1 << 4,
	USAD_DedicatedServerOnly = 1 << 5,
	/** Shown only in the UI for managing a dedicated server, never in the menus of the game. */
	USAD_DedicatedServerUIOnly = 1 << 6
};
ENUM_CLASS_FLAGS(ESettingVisiblityDisqualifier)

/** Restrictions on changing an option. Flags. */
UENUM(meta = (Bitflags, UseEnumValuesAsMaskValuesInEditor = "true"))
enum class ESettingEditabilityDisqualifier : uint8
{
	USED_None = 0,
	USED_NonReversible = 1 << 0
};
ENUM_CLASS_FLAGS(ESettingEditabilityDisqualifier)

/** Names the object that stores an option's value. Only used in older assets. Newer assets contain the object's class. */
UENUM()
enum class EUserSettingManagers : uint8
{
	USM_OptionsMenu = 0,
	USM_Advanced = 1,
	USM_PhotoMode = 2,
	USM_None = 3
};

/** Defines how players choose the value of an option. The default value also determines the option's type. */
UCLASS(Abstract, EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPUserSetting_ValueSelector : public UObject
{
	GENERATED_BODY()
public:
	/** Returns the class of the widget that changes the value. Null if there is none for this type of option. */
	virtual TSubclassOf<UQPOptionsValueController> GetValueSelectorWidgetClass() const;
	virtual EOptionType GetOptionType() const
		PURE_VIRTUAL(UQPUserSetting_ValueSelector::GetOptionType, return EOptionType::OT_Custom;);
	/** Default value of the option. If it is empty, the first value that is set decides the option's type. */
	virtual FVariant GetDefaultValue() const { return FVariant(); }
	/** Returns the nearest value that players can choose. */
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
	/** Defaults that replace DefaultCheckBoxValue on some platforms, by platform name. */
	UPROPERTY(EditDefaultsOnly)
	TMap<FString, bool> PlatformDefaultCheckBoxValues;
};

/** A slider. The displayed range can differ from the range of the value. */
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
	/** Default value, in the units that the menu displays. */
	UPROPERTY(EditDefaultsOnly)
	float DefaultSliderValue = 0.5f;
};

/** Selector for a list of named integers. */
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
	/** Entries of the list. By default, these are the levels from low to ultra quality. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FIntegerSelection> IntegerSelectionValues;
	/** True if players cannot choose the last entry. It only shows that the current settings match none of the other entries. */
	UPROPERTY(EditDefaultsOnly)
	bool BlockLastIndexFromManualSelection = false;
	/** True if the option is locked for players while its last entry is active. */
	UPROPERTY(EditDefaultsOnly)
	bool LockLastIndexWhenSelected = false;
	UPROPERTY(EditDefaultsOnly)
	bool ShowAsDropdown = false;
};

/** A list of an enum's entries. The value is the index of the entry. */
UCLASS()
class VARNHOLT_API UQPUserSetting_EnumSelector : public UQPUserSetting_ValueSelector
{
	GENERATED_BODY()
public:
	EOptionType GetOptionType() const override { return EOptionType::OT_IntegerSelection; }
	/** Returns the index of the entry whose name is the value of DefaultEnumValue. Empty if there is no such entry. */
	FVariant GetDefaultValue() const override;

	/** Returns the names of the entries. Empty if the enum does not exist. */
	TArray<FString> GetEnumOptions() const;
	/** Returns the enum's entries and the index of the default entry. Without a default, out_defaultIndex does not change. */
	TArray<FIntegerSelection> GetIntegerSelectionValues(int32& out_defaultIndex) const;

	UPROPERTY(EditDefaultsOnly)
	FString EnumAsString;
	UPROPERTY(EditDefaultsOnly)
	FString DefaultEnumValue;
};

/** Uses the widget class that UQPUserSetting::CustomValueSelectorWidget names. */
UCLASS()
class VARNHOLT_API UQPUserSetting_Custom : public UQPUserSetting_ValueSelector
{
	GENERATED_BODY()
public:
	TSubclassOf<UQPOptionsValueController> GetValueSelectorWidgetClass() const override;
	EOptionType GetOptionType() const override { return EOptionType::OT_Custom; }
};

/** Asset that describes one option: its ID, texts, manager (which stores the value), place in menus, and when changes take effect. */
UCLASS()
class VARNHOLT_API UQPUserSetting : public UPrimaryDataAsset
{
	GENERATED_BODY()
public:
	UQPUserSetting();
	void PostLoad() override;

	FVariant GetDefaultValue() const { return ValueSelector ? ValueSelector->GetDefaultValue() : FVariant(); }
	FVariant Limit(const FVariant& value) const { return ValueSelector ? ValueSelector->Limit(value) : value; }
	/** Returns the widget class that changes the value, or null. */
	TSubclassOf<UQPOptionsValueController> GetValueSelectorWidgetClass() const;
	FOptionRowData ToOptionRowData() const;
	/** Returns the object that manages this option in the given world, or null. */
	IQPOptionInterface* GetPrimaryOptionInterface(UWorld* world) const;

	bool HasVisibilityDisqualifier(ESettingVisiblityDisqualifier disqualifiers) const
	{
		return EnumHasAnyFlags(ESettingVisiblityDisqualifier(VisibilityDisqualifiers), disqualifiers);
	}
	bool HasEditabilityDisqualifier(ESettingEditabilityDisqualifier disqualifiers) const
	{
		return EnumHasAnyFlags(ESettingEditabilityDisqualifier(EditabilityDisqualifiers), disqualifiers);
	}
	/** Returns the flags that hide an option in this world. For example, USAD_NotInMainMenu hides options in the main menu. */
	static ESettingVisiblityDisqualifier GetVisibilityDisqualifiers(const UWorld* world);
	bool ShouldShowInCurrentConfig(ESettingVisiblityDisqualifier disqualifiers) const;
	bool ShouldShowInCurrentConfig(const UWorld* world) const
	{
		return ShouldShowInCurrentConfig(GetVisibilityDisqualifiers(world));
	}

	/** ID of the option, unique within its manager. Also the name of its console variable, if there is one. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FString StrId;
	/** True if the option has a console variable. Only has an effect on options that UQPGameUserSettings manages. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool UseCVar = false;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool bRelevantForDedicatedServer = false;
	/** Help text of the console variable. */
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
	/** Position in the menu. Options with lower values come first. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float MenuPriority = 0.f;
	/** Used only by Blueprints. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool IsSettingSessionWide = false;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSoftClassPtr<UQPUserSettingApplyType> ApplyType;
	UPROPERTY(EditDefaultsOnly, Instanced, BlueprintReadOnly)
	TObjectPtr<UQPUserSetting_ValueSelector> ValueSelector;
	/** Widget class that is used instead of the one that ValueSelector specifies. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSoftClassPtr<UQPOptionsValueController> CustomValueSelectorWidget;
	/** Class of the managers that have this option, such as UQPGameUserSettings. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TSubclassOf<UObject> ManagerTypeAvailability;
	/** Conditions under which the menu hides the option, as flags of ESettingVisiblityDisqualifier. */
	UPROPERTY(EditDefaultsOnly, meta = (Bitmask, BitmaskEnum = "ESettingVisiblityDisqualifier"))
	uint8 VisibilityDisqualifiers = 0;
	/** Conditions under which players cannot change the option, as flags of ESettingEditabilityDisqualifier. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly, meta = (Bitmask, BitmaskEnum = "ESettingEditabilityDisqualifier"))
	uint8 EditabilityDisqualifiers = 0;
	/** Parent option. The menu shows this option below its parent. Null if there is no parent. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UQPUserSetting> SubOptionTo;
	UPROPERTY(EditDefaultsOnly)
	EIncludeInBuilds ShowInBuilds = EIncludeInBuilds::IIB_Development;

private:
	/** Names the object that stores the value. Only used in older assets, and converted to ManagerTypeAvailability after loading. */
	UPROPERTY()
	EUserSettingManagers ManagerAvailability = EUserSettingManagers::USM_None;
};
