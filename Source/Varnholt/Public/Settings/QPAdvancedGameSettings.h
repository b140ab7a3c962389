#pragma once

#include "Settings/QPOptionInterface.h"
#include "Subsystems/WorldSubsystem.h"
#include "QPAdvancedGameSettings.generated.h"

UINTERFACE()
class VARNHOLT_API UQPAdvancedGameSettingsInterface : public UQPOptionInterfaceImpl
{
	GENERATED_BODY()
};

/** Rules that travel from one world to another as text. */
class VARNHOLT_API IQPAdvancedGameSettingsInterface : public IQPOptionInterfaceImpl
{
	GENERATED_BODY()
public:
	/** Some rule makes the game easier than it is meant to be. A late start alone does so only from the third tier on. */
	UFUNCTION(BlueprintPure)
	virtual bool HasChangesThatShouldEnableCreativeMode() const;

	/** For a travel URL: what differs from the defaults. Empty when nothing of it matters. */
	FString SerializeSettingsToString() const;
	/** Pieces that make no sense are left out, and told in the log. */
	void DeserializeSettingsFromString(const FString& settings);
	/** The same for people to read. Adds to the map. */
	void SerializeSettingsToMap(TMap<FString, FString>& out_settings) const;
	/** Chooses them, without applying. For a new game, ask UQPNewGameRules, which leaves the running one alone. */
	void ApplySettingsFromMap(const TMap<FString, FString>& settings);
};

/**
 * The rules of one world as options of this machine. The main menu has them to choose those of a new game. In a game they show what
 * AQPGameRulesSubsystem and the player's state keep, and pass on what somebody changes here.
 */
UCLASS()
class VARNHOLT_API UQPAdvancedGameSettings : public UWorldSubsystem, public IQPAdvancedGameSettingsInterface
{
	GENERATED_BODY()
public:
	void Initialize(FSubsystemCollectionBase& collection) override;

	/** Changing a rule turns the creative mode on for good, for everybody. */
	void ApplyChanges() override;
	void RevertUnsavedChanges() override;
	bool HasAnyUnsavedOptionValueChanges() const override;
	bool HasPendingApplyOptionValue(const FString& cvar) const override;
	IQPOptionInterface* GetPrimaryOptionInterface(UWorld* world) const override;
	bool IsInMainMenu() const override;
	void GetAllUserSettings(TArray<UQPUserSettingApplyType*>& out_userSettings) const override;
	UQPUserSettingApplyType* FindUserSetting(const FString& id) const override;
	/** A line for each rule. */
	void GetDebugData(TArray<FString>& out_debugData) const;

private:
	/** By id, in the order of the menu. */
	UPROPERTY(Transient)
	TMap<FString, TObjectPtr<UQPUserSettingApplyType>> mUserSettings;
};
