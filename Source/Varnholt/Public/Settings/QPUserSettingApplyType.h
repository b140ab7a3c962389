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
/** The option's id and its new value. */
using FOnOptionUpdated = TDelegate<void(const FString&, const FVariant&)>;
using FOnPendingAppliedOptionValueChanged = TMulticastDelegate<void(const FString&, const FVariant&)>;

/**
 * One option as it stands: the value in force, what was chosen and not applied yet, and the default. Decides when a choice takes
 * effect: this kind when changes are applied. Keeps the option's console variable in step, both ways.
 *
 * Belongs to the object that manages the option. An empty value means "none" everywhere. Game thread.
 */
UCLASS()
class VARNHOLT_API UQPUserSettingApplyType : public UObject
{
	GENERATED_BODY()
public:
	/** Null when the description names no kind that can be loaded. */
	static UQPUserSettingApplyType* GetUserSettingApplyType(IQPOptionInterface* owner, UQPUserSetting* setting);
	static FString VariantAsString(const FVariant& value);
	/** False for a kind that options do not have. Texts that are no number read as 0. */
	static bool StringAsVariant(const FString& text, EVariantTypes type, FVariant& out_value);

	UQPUserSetting* GetUserSetting() const { return UserSetting; }
	const FString& GetId() const;
	/** What shows it in an open menu, and hears of all that happens to it. Null while nothing does. */
	UQPDynamicOptionsRow* GetOptionRowWidget() const;
	void SetOptionRowWidget(UQPDynamicOptionsRow* row);

	// Changing it.

	/** What the player chose. A value of another kind is taken all the same, and told in the log. */
	virtual void SetValue(const FVariant& value);
	/** True when the value in force changed now. Dirty: it is to be saved. */
	virtual bool OnApply(bool markDirty);
	/** Sets the value in force, whoever chose something meanwhile. Not to be saved by itself. */
	virtual void ForceSetValue(const FVariant& value, bool clearPending);
	virtual void ResetToDefaultValue();
	virtual void ClearPendingChanges();
	/** Sets what waits for a restart. False for options that need none. */
	virtual bool ForceSetPendingAppliedValue(const FVariant& value) { return false; }
	/** A value that waits for the end of the session takes effect now. */
	virtual void OnPreSessionRestart() {}
	/** The game ends. */
	virtual void OnPreRestartGame() {}
	void MarkDirty() { bIsDirty = true; }
	/** For defaults that depend on the machine. Ignored, with a warning, when it is of another kind. */
	void OverrideDefaultValue(const FVariant& value);
	/** Takes over what the console set. True when that was something new. */
	bool CheckCvarValueForUpdates();

	// Reading it.

	virtual FVariant GetAppliedValue() const { return AppliedValue; }
	/** Chosen, and not applied yet. */
	virtual FVariant GetPendingValue() const { return PendingValue; }
	/** What will be in force after a restart. */
	virtual FVariant GetPendingAppliedValue() const { return AppliedValue; }
	/** What the menu shows. */
	virtual FVariant GetDisplayValue() const { return PendingValue.IsEmpty() ? AppliedValue : PendingValue; }
	/** Empty: the default will do next time, too. */
	virtual FVariant GetValueToSave() const { return bIsDirty ? AppliedValue : FVariant(); }
	/** By the player, and not by a preset or by what suits this machine: it stays, whatever those say. Also when it is the default. */
	bool IsChosen() const { return !GetValueToSave().IsEmpty(); }
	const FVariant& GetDefaultValue() const { return DefaultValue; }
	/** Applying would change something, now or after a restart. */
	bool HasPendingChanges() const
	{
		return !AppliedValue.IsEmpty() && !PendingValue.IsEmpty() && PendingValue != GetPendingAppliedValue();
	}
	virtual bool HasSessionRestartRequiredChanges() const { return false; }
	virtual bool HasGameRestartRequiredChanges() const { return false; }
	bool IsDefaultValueApplied() const { return AppliedValue == DefaultValue; }
	/** Adds a line that tells all of it. */
	virtual void GetDebugData(TArray<FString>& out_debugData) const;

	// Who hears of a new value in force: C++ first, then content, each in the order of subscribing.

	void AddSubscriber(const FOnOptionUpdated& subscriber);
	void AddSubscriber(const FOptionUpdated& subscriber);
	/** All of the same object. */
	void RemoveSubscriber(const FOnOptionUpdated& subscriber);
	void RemoveSubscriber(const FOptionUpdated& subscriber);
	void RemoveObjectAsSubscriber(const UObject* object);
	/** Subscribers in C++ only. */
	void ClearSubscribers() { Subscribers.Empty(); }
	/** Told when a value begins to wait for a restart. */
	FOnPendingAppliedOptionValueChanged& OnPendingAppliedOptionValueChanged() { return PendingAppliedValueChanged; }

protected:
	virtual void Init(UQPUserSetting* setting);
	IQPOptionInterface* GetOwnerOptionInterface() const;
	bool IsInMainMenu() const;
	void NotifySubscribers();
	void TryUpdateCvarValue() const;
	/** The beginning of a debug line: what every kind tells. */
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

/** In force as soon as it is chosen; reverting takes it back. */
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

/** What was applied waits. */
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
	/** What waits is saved already: the game may end without a word. */
	FVariant GetValueToSave() const override;

protected:
	bool IsWaiting() const { return !PendingAppliedValue.IsEmpty() && PendingAppliedValue != AppliedValue; }

	FVariant PendingAppliedValue;
};

/** For the next start of the game, which finds it saved. */
UCLASS()
class VARNHOLT_API UQPUserSettingApplyType_RequireGameRestart : public UQPUserSettingApplyType_RequireRestart
{
	GENERATED_BODY()
public:
	void ForceSetValue(const FVariant& value, bool clearPending) override;
	bool HasGameRestartRequiredChanges() const override { return IsWaiting(); }
	void GetDebugData(TArray<FString>& out_debugData) const override;
};

/** For the end of the running session. In the main menu it applies at once. */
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
