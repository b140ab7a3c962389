#pragma once

#include "Delegates/Delegate.h"
#include "Misc/Variant.h"
#include "UObject/Object.h"
#include "UObject/ScriptDelegates.h"
#include "QPUserSettingApplyType.generated.h"

class IQPOptionInterface;
class UQPUserSetting;

DECLARE_DYNAMIC_DELEGATE_OneParam(FOptionUpdated, FString, updatedCvar);
/** The option's id and its new value. */
using FOnOptionUpdated = TDelegate<void(const FString&, const FVariant&)>;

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

	// Changing it.

	/** What the player chose. A value of another kind is taken all the same, and told in the log. */
	virtual void SetValue(const FVariant& value);
	/** True when the value in force changed now. Dirty: it is to be saved. */
	virtual bool OnApply(bool markDirty);
	/** Sets the value in force, whoever chose something meanwhile. Not to be saved by itself. */
	virtual void ForceSetValue(const FVariant& value, bool clearPending);
	virtual void ResetToDefaultValue();
	virtual void ClearPendingChanges();
	/** A value that waits for a restart takes effect now. */
	virtual void OnPreSessionRestart() {}
	void MarkDirty() { bIsDirty = true; }
	/** For defaults that depend on the machine. Ignored, with a warning, when it is of another kind. */
	void OverrideDefaultValue(const FVariant& value);
	/** Takes over what the console set. True when that was something new. */
	bool CheckCvarValueForUpdates();

	// Reading it.

	virtual FVariant GetAppliedValue() const { return AppliedValue; }
	/** What the menu shows. */
	virtual FVariant GetDisplayValue() const { return PendingValue.IsEmpty() ? AppliedValue : PendingValue; }
	/** Empty: the default will do next time, too. */
	virtual FVariant GetValueToSave() const { return bIsDirty ? AppliedValue : FVariant(); }
	const FVariant& GetDefaultValue() const { return DefaultValue; }
	bool HasPendingChanges() const { return !AppliedValue.IsEmpty() && !PendingValue.IsEmpty() && AppliedValue != PendingValue; }
	virtual bool HasSessionRestartRequiredChanges() const { return false; }
	virtual bool HasGameRestartRequiredChanges() const { return false; }
	bool IsDefaultValueApplied() const { return AppliedValue == DefaultValue; }

	// Who hears of a new value in force: C++ first, then content, each in the order of subscribing.

	void AddSubscriber(const FOnOptionUpdated& subscriber);
	void AddSubscriber(const FOptionUpdated& subscriber);
	/** All of the same object. */
	void RemoveSubscriber(const FOnOptionUpdated& subscriber);
	void RemoveSubscriber(const FOptionUpdated& subscriber);
	void RemoveObjectAsSubscriber(const UObject* object);

protected:
	virtual void Init(UQPUserSetting* setting);
	IQPOptionInterface* GetOwnerOptionInterface() const;
	bool IsInMainMenu() const;
	void NotifySubscribers();
	void TryUpdateCvarValue() const;

	FVariant AppliedValue;
	FVariant PendingValue;
	FVariant DefaultValue;
	bool bIsDirty = false;

private:
	bool OwnsConsoleVariable() const;
	void TryRegisterCvarValue() const;
	void PurgeDeadSubscribers();

	UPROPERTY(Transient)
	TObjectPtr<UQPUserSetting> UserSetting;
	TArray<FOnOptionUpdated> Subscribers;
	TArray<FOptionUpdated> DynamicSubscribers;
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
	FVariant GetDisplayValue() const override;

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
	FVariant GetValueToSave() const override;
	bool HasGameRestartRequiredChanges() const override { return IsWaiting(); }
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
	FVariant GetValueToSave() const override;
	bool HasSessionRestartRequiredChanges() const override { return !IsInMainMenu() && IsWaiting(); }
};
