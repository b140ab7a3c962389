#pragma once

#include "Settings/QPOptionInterface.h"
#include "Subsystems/WorldSubsystem.h"
#include "QPAdvancedGameSettings.generated.h"

UINTERFACE()
class VARNHOLT_API UQPAdvancedGameSettingsInterface : public UQPOptionInterfaceImpl
{
	GENERATED_BODY()
};

/** Rules that can be passed from one world to another as text. */
class VARNHOLT_API IQPAdvancedGameSettingsInterface : public IQPOptionInterfaceImpl
{
	GENERATED_BODY()
public:
	/** Returns true if a rule differs from its default. Ignores a starting tier of 0 or 1. */
	UFUNCTION(BlueprintPure)
	virtual bool HasChangesThatShouldEnableCreativeMode() const;

	/**
	 * Returns the rules that differ from their defaults, as text for a travel URL. Empty if HasChangesThatShouldEnableCreativeMode()
	 * returns false.
	 */
	FString SerializeSettingsToString() const;
	/** Sets and applies the rules. Invalid entries are ignored and logged. */
	void DeserializeSettingsFromString(const FString& settings);
	/** Like SerializeSettingsToString, but adds each rule to the map: its ID as the key, and its value as text. */
	void SerializeSettingsToMap(TMap<FString, FString>& out_settings) const;
	/** Sets the rules as if the player had chosen them in the menu. For a new world, use a UQPNewGameRules object. */
	void ApplySettingsFromMap(const TMap<FString, FString>& settings);
};

/**
 * Options with which players see and change the rules of a world.
 *
 * In the main menu, they set the rules of a new world. In a running world, they change AQPGameRulesSubsystem and the player state.
 */
UCLASS()
class VARNHOLT_API UQPAdvancedGameSettings : public UWorldSubsystem, public IQPAdvancedGameSettingsInterface
{
	GENERATED_BODY()
public:
	void Initialize(FSubsystemCollectionBase& collection) override;

	/** Applies the chosen rules. If this changes a rule, creative mode is permanently switched on for all players. */
	void ApplyChanges() override;
	void RevertUnsavedChanges() override;
	bool HasAnyUnsavedOptionValueChanges() const override;
	bool HasPendingApplyOptionValue(const FString& cvar) const override;
	IQPOptionInterface* GetPrimaryOptionInterface(UWorld* world) const override;
	bool IsInMainMenu() const override;
	void GetAllUserSettings(TArray<UQPUserSettingApplyType*>& out_userSettings) const override;
	UQPUserSettingApplyType* FindUserSetting(const FString& id) const override;
	void GetDebugData(TArray<FString>& out_debugData) const;

private:
	/** Options in the order of the menu. The key is the option's ID. */
	UPROPERTY(Transient)
	TMap<FString, TObjectPtr<UQPUserSettingApplyType>> mUserSettings;
};
