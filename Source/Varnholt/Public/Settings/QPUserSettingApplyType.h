#pragma once

#include "Delegates/Delegate.h"
#include "Misc/Variant.h"
#include "UObject/Object.h"
#include "UObject/ScriptDelegates.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPUserSettingApplyType.generated.h"

class IQPOptionInterface;
class UQPDynamicOptionsRow;
class UQPUserSetting;

DECLARE_DYNAMIC_DELEGATE_OneParam(FOptionUpdated, FString, updatedCvar);
/** The parameters are the option's ID and its new value. */
using FOnOptionUpdated = TDelegate<void(const FString&, const FVariant&)>;
using FOnPendingAppliedOptionValueChanged = TMulticastDelegate<void(const FString&, const FVariant&)>;

/**
 * State of one option: the applied value, the chosen value that is not applied yet, and the default. Keeps the option and its console
 * variable equal.
 *
 * A choice takes effect when the player applies it. Subclasses can change this. An empty FVariant always means "no value". Game thread
 * only.
 */
UCLASS()
class VARNHOLT_API UQPUserSettingApplyType : public UObject
{
	GENERATED_BODY()
public:
	/** Creates the object that applies a setting. Returns null if the class setting->ApplyType cannot be loaded. */
	static UQPUserSettingApplyType* GetUserSettingApplyType(IQPOptionInterface* owner, UQPUserSetting* setting);
	static FString VariantAsString(const FVariant& value);
	/** Returns false for types that options do not support. Invalid numbers become 0. */
	static bool StringAsVariant(const FString& text, EVariantTypes type, FVariant& out_value);

	UQPUserSetting* GetUserSetting() const { return UserSetting; }
	const FString& GetId() const;
	/** Row that shows the option in an open menu, and is notified of every change. Null if there is none. */
	UQPDynamicOptionsRow* GetOptionRowWidget() const;
	void SetOptionRowWidget(UQPDynamicOptionsRow* row);

	/** Sets the player's choice. A value of another type is accepted, but logged as an error. */
	virtual void SetValue(const FVariant& value);
	/** Applies the player's choice. Returns true if the applied value has changed. If markDirty is true, the value will be saved. */
	virtual bool OnApply(bool markDirty);
	/** Changes the applied value immediately. Does not mark the value to be saved. */
	virtual void ForceSetValue(const FVariant& value, bool clearPending);
	virtual void ResetToDefaultValue();
	virtual void ClearPendingChanges();
	/** Sets the value that takes effect after a restart. Returns false for options that need no restart. */
	virtual bool ForceSetPendingAppliedValue(const FVariant& value) { return false; }
	/** Called at the end of the session. Options that need a new session apply their chosen value now. */
	virtual void OnPreSessionRestart() {}
	/** Called when the player quits the game. Its next start counts as the restart. */
	virtual void OnPreRestartGame() {}
	void MarkDirty() { bIsDirty = true; }
	/** Replaces the default, for example by one that suits the computer. A value of another type is ignored with a warning. */
	void OverrideDefaultValue(const FVariant& value);
	/** Copies the value of the console variable to the option. Returns true if the value has changed. */
	bool CheckCvarValueForUpdates();

	virtual FVariant GetAppliedValue() const { return AppliedValue; }
	/** Chosen value that has not been applied yet, or empty. */
	virtual FVariant GetPendingValue() const { return PendingValue; }
	/** Value after the next restart. Usually the same as the applied value. */
	virtual FVariant GetPendingAppliedValue() const { return AppliedValue; }
	virtual FVariant GetDisplayValue() const { return PendingValue.IsEmpty() ? AppliedValue : PendingValue; }
	/** Value to store in the settings file. Empty if nothing has to be stored. */
	virtual FVariant GetValueToSave() const { return bIsDirty ? AppliedValue : FVariant(); }
	/** True if the player has chosen the value. Presets then do not change it. */
	bool IsChosen() const { return !GetValueToSave().IsEmpty(); }
	const FVariant& GetDefaultValue() const { return DefaultValue; }
	/** True if applying would change something, now or after a restart. */
	bool HasPendingChanges() const
	{
		return !AppliedValue.IsEmpty() && !PendingValue.IsEmpty() && PendingValue != GetPendingAppliedValue();
	}
	virtual bool HasSessionRestartRequiredChanges() const { return false; }
	virtual bool HasGameRestartRequiredChanges() const { return false; }
	bool IsDefaultValueApplied() const { return AppliedValue == DefaultValue; }
	/** Appends one line with the applied, pending and default value of this option. */
	virtual void GetDebugData(TArray<FString>& out_debugData) const;

	// Subscribers to the applied value. C++ subscribers are called first, then those in Blueprints, each in the order of subscription.

	void AddSubscriber(const FOnOptionUpdated& subscriber);
	void AddSubscriber(const FOptionUpdated& subscriber);
	/** Removes all C++ subscribers that belong to the same object as `subscriber`. */
	void RemoveSubscriber(const FOnOptionUpdated& subscriber);
	void RemoveSubscriber(const FOptionUpdated& subscriber);
	void RemoveObjectAsSubscriber(const UObject* object);
	/** Removes C++ subscribers only. */
	void ClearSubscribers() { Subscribers.Empty(); }
	/** Called when a value was applied that takes effect only after a restart. */
	FOnPendingAppliedOptionValueChanged& OnPendingAppliedOptionValueChanged() { return PendingAppliedValueChanged; }

protected:
	virtual void Init(UQPUserSetting* setting);
	IQPOptionInterface* GetOwnerOptionInterface() const;
	bool IsInMainMenu() const;
	void NotifySubscribers();
	void TryUpdateCvarValue() const;
	/** Returns the applied, pending and default values as text, for GetDebugData. */
	FString DescribeValues() const;
	void TellRow(void (UQPDynamicOptionsRow::*event)()) const;

	FVariant AppliedValue;
	FVariant PendingValue;
	FVariant DefaultValue;
	bool bIsDirty = false;

private:
	bool OwnsConsoleVariable() const;
	void TryRegisterCvarValue() const;
	void PurgeDeadSubscribers();
	void TellOfSubscriber(const TCHAR* event, const UObject* subscriber) const;

	UPROPERTY(Transient)
	TObjectPtr<UQPUserSetting> UserSetting;
	TWeakObjectPtr<UQPDynamicOptionsRow> OptionRowWidget;
	TArray<FOnOptionUpdated> Subscribers;
	TArray<FOptionUpdated> DynamicSubscribers;
	FOnPendingAppliedOptionValueChanged PendingAppliedValueChanged;
};

/** Applies a value as soon as it is chosen. Reverting restores the previous value. */
UCLASS()
class VARNHOLT_API UQPUserSettingApplyType_UpdateInstantly : public UQPUserSettingApplyType
{
	GENERATED_BODY()
public:
	void SetValue(const FVariant& value) override;
	bool OnApply(bool markDirty) override;
	void ClearPendingChanges() override;
	FVariant GetAppliedValue() const override { return GetDisplayValue(); }
};

/** Applies a value after a restart. */
UCLASS(Abstract)
class VARNHOLT_API UQPUserSettingApplyType_RequireRestart : public UQPUserSettingApplyType
{
	GENERATED_BODY()
public:
	bool OnApply(bool markDirty) override;
	void ResetToDefaultValue() override;
	bool ForceSetPendingAppliedValue(const FVariant& value) override;
	FVariant GetPendingAppliedValue() const override;
	FVariant GetDisplayValue() const override;
	/** Returns the value that waits for the restart, if there is one. */
	FVariant GetValueToSave() const override;

protected:
	bool IsWaiting() const { return !PendingAppliedValue.IsEmpty() && PendingAppliedValue != AppliedValue; }

	FVariant PendingAppliedValue;
};

/** The value is only saved. It takes effect when the game is started the next time. */
UCLASS()
class VARNHOLT_API UQPUserSettingApplyType_RequireGameRestart : public UQPUserSettingApplyType_RequireRestart
{
	GENERATED_BODY()
public:
	void ForceSetValue(const FVariant& value, bool clearPending) override;
	bool HasGameRestartRequiredChanges() const override { return IsWaiting(); }
	void GetDebugData(TArray<FString>& out_debugData) const override;
};

/** The value takes effect at the end of the running session, or immediately in the main menu. */
UCLASS()
class VARNHOLT_API UQPUserSettingApplyType_RequireSessionRestart : public UQPUserSettingApplyType_RequireRestart
{
	GENERATED_BODY()
public:
	bool OnApply(bool markDirty) override;
	void OnPreSessionRestart() override;
	void ForceSetValue(const FVariant& value, bool clearPending) override;
	void ResetToDefaultValue() override;
	bool ForceSetPendingAppliedValue(const FVariant& value) override;
	bool HasSessionRestartRequiredChanges() const override { return !IsInMainMenu() && IsWaiting(); }
	void GetDebugData(TArray<FString>& out_debugData) const override;
};
