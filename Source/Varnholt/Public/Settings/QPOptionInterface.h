#pragma once

#include "Settings/QPUserSettingApplyType.h"
#include "Settings/QPUserSettingCategory.h"
#include "Templates/SubclassOf.h"
#include "UObject/Interface.h"
#include "QPOptionInterface.generated.h"

class UUserWidget;

UINTERFACE()
class VARNHOLT_API UQPOptionInterface : public UInterface
{
	GENERATED_BODY()
};

/**
 * How everybody reads and changes options, by their ids: those of the player (`UQPGameUserSettings`) and the rules of a world
 * (`UQPAdvancedGameSettings`). Ids that no option has read as the default given, and are otherwise ignored. Game thread.
 */
class VARNHOLT_API IQPOptionInterface
{
	GENERATED_BODY()
public:
	virtual FVariant GetOptionValue(const FString& id, const FVariant& defaultValue = FVariant()) const = 0;
	/** What was chosen, applied or not. */
	virtual FVariant GetOptionDisplayValue(const FString& id, const FVariant& defaultValue = FVariant()) const = 0;
	/** As if the player had chosen it. */
	virtual void SetOptionValue(const FString& id, const FVariant& value) = 0;
	/** At once. */
	virtual void ForceSetOptionValue(const FString& id, const FVariant& value, UObject* instigator) = 0;

	// With a warning where there is no such option, and an error where it is of another kind: then they read 0, or set nothing.

	UFUNCTION(BlueprintPure)
	bool GetBoolOptionValue(const FString& cvar) const;
	UFUNCTION(BlueprintPure)
	int32 GetIntOptionValue(const FString& cvar) const;
	UFUNCTION(BlueprintPure)
	float GetFloatOptionValue(const FString& cvar) const;
	UFUNCTION(BlueprintPure)
	FName GetNameOptionValue(const FString& cvar) const;
	UFUNCTION(BlueprintPure)
	bool GetBoolUIDisplayValue(const FString& cvar) const;
	UFUNCTION(BlueprintPure)
	int32 GetIntUIDisplayValue(const FString& cvar) const;
	UFUNCTION(BlueprintPure)
	float GetFloatUIDisplayValue(const FString& cvar) const;
	UFUNCTION(BlueprintCallable)
	void SetBoolOptionValue(const FString& cvar, bool value);
	UFUNCTION(BlueprintCallable)
	void SetIntOptionValue(const FString& cvar, int32 newValue);
	UFUNCTION(BlueprintCallable)
	void SetFloatOptionValue(const FString& cvar, float newValue);
	UFUNCTION(BlueprintCallable)
	void SetNameOptionValue(const FString& cvar, FName newValue);

	// Who subscribes hears of each new value in force, until their object is gone.

	virtual void SubscribeToOptionUpdate(const FString& id, const FOnOptionUpdated& subscriber) = 0;
	virtual void UnsubscribeToOptionUpdate(const FString& id, const FOnOptionUpdated& subscriber) = 0;
	UFUNCTION(BlueprintCallable)
	virtual void SubscribeToDynamicOptionUpdate(const FString& cvar, const FOptionUpdated& optionUpdatedDelegate) = 0;
	UFUNCTION(BlueprintCallable)
	virtual void UnsubscribeToDynamicOptionUpdate(const FString& cvar, const FOptionUpdated& optionUpdatedDelegate) = 0;
	UFUNCTION(BlueprintCallable)
	virtual void UnsubscribeToAllDynamicOptionUpdate(UObject* boundObject) = 0;

	// The menu.

	UFUNCTION(BlueprintCallable)
	virtual void ApplyChanges() = 0;
	UFUNCTION(BlueprintCallable)
	virtual void RevertUnsavedChanges() = 0;
	UFUNCTION(BlueprintCallable)
	virtual void ResetAllSettingsToDefault() = 0;
	/** Without a group, the whole page. */
	UFUNCTION(BlueprintCallable)
	virtual void ResetAllSettingsInCategory(
		TSubclassOf<UQPUserSettingCategory> category, TSubclassOf<UQPUserSettingCategory> subCategory) = 0;
	UFUNCTION(BlueprintPure)
	virtual bool HasAnyUnsavedOptionValueChanges() const = 0;
	UFUNCTION(BlueprintPure)
	virtual bool HasPendingApplyOptionValue(const FString& cvar) const = 0;
	UFUNCTION(BlueprintPure)
	virtual bool HasAnyPendingRestartOptionValue(const FString& cvar) const = 0;
	UFUNCTION(BlueprintPure)
	virtual bool GetRequireSessionRestart() const = 0;
	UFUNCTION(BlueprintPure)
	virtual bool GetRequireGameRestart() const = 0;
	/** Its pages, in the order in which their options come, with a row for each option. The rows belong to `owningWidget`. */
	UFUNCTION(BlueprintCallable)
	virtual TArray<FUserSettingCategoryMapping> GetCategorizedSettingWidgets(
		UObject* worldContext, UUserWidget* owningWidget) = 0;
	virtual bool IsDefaultValueApplied(const FString& id) const = 0;
	/** Whether players may change it at the moment. */
	virtual bool IsOptionEditable(const FString& id) const { return true; }

	// Its nature.

	/** The manager of this kind that counts in a world; null when there is none. */
	virtual IQPOptionInterface* GetPrimaryOptionInterface(UWorld* world) const = 0;
	/** Only one of those has console variables. */
	virtual bool IsGlobalManager() const { return false; }
	virtual bool IsInMainMenu() const { return false; }

private:
	template <typename T>
	T Read(const FString& id, const FVariant& value) const;
	template <typename T>
	void Write(const FString& id, const T& value);
};

UINTERFACE()
class VARNHOLT_API UQPOptionInterfaceImpl : public UQPOptionInterface
{
	GENERATED_BODY()
};

/** All of it for whoever keeps the options: two questions are left. */
class VARNHOLT_API IQPOptionInterfaceImpl : public IQPOptionInterface
{
	GENERATED_BODY()
public:
	virtual void GetAllUserSettings(TArray<UQPUserSettingApplyType*>& out_userSettings) const = 0;
	/** Null when there is none. */
	virtual UQPUserSettingApplyType* FindUserSetting(const FString& id) const = 0;

	using IQPOptionInterface::GetOptionValue;
	FVariant GetOptionValue(const FString& id, const FVariant& defaultValue = FVariant()) const override;
	FVariant GetOptionDisplayValue(const FString& id, const FVariant& defaultValue = FVariant()) const override;
	void SetOptionValue(const FString& id, const FVariant& value) override;
	void ForceSetOptionValue(const FString& id, const FVariant& value, UObject* instigator) override;
	void SubscribeToOptionUpdate(const FString& id, const FOnOptionUpdated& subscriber) override;
	void UnsubscribeToOptionUpdate(const FString& id, const FOnOptionUpdated& subscriber) override;
	void SubscribeToDynamicOptionUpdate(const FString& cvar, const FOptionUpdated& optionUpdatedDelegate) override;
	void UnsubscribeToDynamicOptionUpdate(const FString& cvar, const FOptionUpdated& optionUpdatedDelegate) override;
	void UnsubscribeToAllDynamicOptionUpdate(UObject* boundObject) override;
	void ApplyChanges() override;
	void RevertUnsavedChanges() override;
	void ResetAllSettingsToDefault() override;
	void ResetAllSettingsInCategory(
		TSubclassOf<UQPUserSettingCategory> category, TSubclassOf<UQPUserSettingCategory> subCategory) override;
	bool HasAnyUnsavedOptionValueChanges() const override;
	bool HasPendingApplyOptionValue(const FString& cvar) const override;
	bool HasAnyPendingRestartOptionValue(const FString& cvar) const override;
	bool GetRequireSessionRestart() const override;
	bool GetRequireGameRestart() const override;
	TArray<FUserSettingCategoryMapping> GetCategorizedSettingWidgets(UObject* worldContext, UUserWidget* owningWidget) override;
	bool IsDefaultValueApplied(const FString& id) const override;

protected:
	template <typename Function>
	void ForEachSetting(Function function) const
	{
		TArray<UQPUserSettingApplyType*> settings;
		GetAllUserSettings(settings);
		for (UQPUserSettingApplyType* const setting : settings)
		{
			function(*setting);
		}
	}
	bool AnySetting(bool (UQPUserSettingApplyType::*question)() const) const;
};
