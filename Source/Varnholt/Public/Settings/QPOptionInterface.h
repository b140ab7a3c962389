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
 * Reads and changes options by their IDs: the player's options (`UQPGameUserSettings`) and the rules of a world
 * (`UQPAdvancedGameSettings`). For an unknown ID, reading returns the given default and writing does nothing. Game thread only.
 */
class VARNHOLT_API IQPOptionInterface
{
	GENERATED_BODY()
public:
	virtual FVariant GetOptionValue(const FString& id, const FVariant& defaultValue = FVariant()) const = 0;
	/** Returns the chosen value, even if it has not been applied yet. */
	virtual FVariant GetOptionDisplayValue(const FString& id, const FVariant& defaultValue = FVariant()) const = 0;
	/** Changes the value that GetOptionDisplayValue returns. It may take effect only after ApplyChanges(). */
	virtual void SetOptionValue(const FString& id, const FVariant& value) = 0;
	/** Sets the value and applies it immediately, without waiting for ApplyChanges(). */
	virtual void ForceSetOptionValue(const FString& id, const FVariant& value, UObject* instigator) = 0;

	// Typed access. If the option is missing or has another type, logs a message. Reading then returns 0, and writing does nothing.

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

	// Subscribers are called for each new value that takes effect. Destroyed objects are unsubscribed automatically.

	virtual void SubscribeToOptionUpdate(const FString& id, const FOnOptionUpdated& subscriber) = 0;
	virtual void UnsubscribeToOptionUpdate(const FString& id, const FOnOptionUpdated& subscriber) = 0;
	UFUNCTION(BlueprintCallable)
	virtual void SubscribeToDynamicOptionUpdate(const FString& cvar, const FOptionUpdated& optionUpdatedDelegate) = 0;
	UFUNCTION(BlueprintCallable)
	virtual void UnsubscribeToDynamicOptionUpdate(const FString& cvar, const FOptionUpdated& optionUpdatedDelegate) = 0;
	UFUNCTION(BlueprintCallable)
	virtual void UnsubscribeToAllDynamicOptionUpdate(UObject* boundObject) = 0;

	// Options menu

	UFUNCTION(BlueprintCallable)
	virtual void ApplyChanges() = 0;
	UFUNCTION(BlueprintCallable)
	virtual void RevertUnsavedChanges() = 0;
	UFUNCTION(BlueprintCallable)
	virtual void ResetAllSettingsToDefault() = 0;
	/** Resets the options of a subcategory, or of the whole category if subCategory is null. */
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
	/** Returns the pages of the options menu, with a row for each option. The rows belong to `owningWidget`. */
	UFUNCTION(BlueprintCallable)
	virtual TArray<FUserSettingCategoryMapping> GetCategorizedSettingWidgets(
		UObject* worldContext, UUserWidget* owningWidget) = 0;
	virtual bool IsDefaultValueApplied(const FString& id) const = 0;
	virtual bool IsOptionEditable(const FString& id) const { return true; }

	// Which options this object manages

	/** Returns the object of this class that manages the options in `world`, or null. Can be called on class defaults. */
	virtual IQPOptionInterface* GetPrimaryOptionInterface(UWorld* world) const = 0;
	/** True for the player's own options, which can have console variables. False for the game rules of a world. */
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

/** Implements the interface for classes that store options. A subclass only has to return its options. */
class VARNHOLT_API IQPOptionInterfaceImpl : public IQPOptionInterface
{
	GENERATED_BODY()
public:
	virtual void GetAllUserSettings(TArray<UQPUserSettingApplyType*>& out_userSettings) const = 0;
	/** Null if there is no such option. */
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
