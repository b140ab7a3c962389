#include "Settings/QPUserSettingApplyType.h"

#include "HAL/IConsoleManager.h"
#include "Misc/CString.h"
#include "Settings/QPDynamicOptionsRow.h"
#include "Settings/QPOptionInterface.h"
#include "Settings/QPUserSetting.h"
#include "Templates/Casts.h"
#include "UObject/ObjectGlobals.h"
#include "VarnholtLog.h"

UQPUserSettingApplyType* UQPUserSettingApplyType::GetUserSettingApplyType(IQPOptionInterface* owner, UQPUserSetting* setting)
{
	UClass* const type = setting->ApplyType.LoadSynchronous();
	if (!type || !type->IsChildOf(StaticClass()))
	{
		return nullptr;
	}
	UQPUserSettingApplyType* const option = NewObject<UQPUserSettingApplyType>(CastChecked<UObject>(owner), type);
	option->Init(setting);
	return option;
}

FString UQPUserSettingApplyType::VariantAsString(const FVariant& value)
{
	switch (value.GetType())
	{
	case EVariantTypes::Empty:
		return TEXT("Empty");
	case EVariantTypes::Bool:
		return value.GetValue<bool>() ? TEXT("True") : TEXT("False");
	case EVariantTypes::Float:
		return FString::SanitizeFloat(value.GetValue<float>());
	case EVariantTypes::Int32:
		return FString::FromInt(value.GetValue<int32>());
	default:
		return TEXT("Unsupported");
	}
}

bool UQPUserSettingApplyType::StringAsVariant(const FString& text, EVariantTypes type, FVariant& out_value)
{
	switch (type)
	{
	case EVariantTypes::Empty:
		out_value = FVariant();
		return true;
	case EVariantTypes::Bool:
		out_value = FVariant(FToBoolHelper::FromCStringWide(*text));
		return true;
	case EVariantTypes::Float:
		out_value = FVariant(FCString::Atof(*text));
		return true;
	case EVariantTypes::Int32:
		out_value = FVariant(FCString::Atoi(*text));
		return true;
	default:
		return false;
	}
}

void UQPUserSettingApplyType::Init(UQPUserSetting* setting)
{
	UserSetting = setting;
	DefaultValue = setting->GetDefaultValue();
	AppliedValue = DefaultValue;
	TryRegisterCvarValue();
}

const FString& UQPUserSettingApplyType::GetId() const
{
	return UserSetting->StrId;
}

IQPOptionInterface* UQPUserSettingApplyType::GetOwnerOptionInterface() const
{
	return CastChecked<IQPOptionInterface>(GetOuter());
}

bool UQPUserSettingApplyType::IsInMainMenu() const
{
	return GetOwnerOptionInterface()->IsInMainMenu();
}

UQPDynamicOptionsRow* UQPUserSettingApplyType::GetOptionRowWidget() const
{
	return OptionRowWidget.Get();
}

void UQPUserSettingApplyType::SetOptionRowWidget(UQPDynamicOptionsRow* row)
{
	OptionRowWidget = row;
}

void UQPUserSettingApplyType::TellRow(void (UQPDynamicOptionsRow::*event)()) const
{
	if (UQPDynamicOptionsRow* const row = GetOptionRowWidget())
	{
		(row->*event)();
	}
}

// Values

void UQPUserSettingApplyType::SetValue(const FVariant& value)
{
	if (value.GetType() != AppliedValue.GetType())
	{
		UE_LOG(LogUserSetting, Error,
			TEXT("Attempt to set pending value of User Setting '%s' on Option Interface '%s' to value '%s' (Type: %d), but it's "
				 "type "
				 "is %d"),
			*GetId(), *GetOuter()->GetFullName(), *VariantAsString(value), int32(value.GetType()), int32(AppliedValue.GetType()));
	}
	else if (PendingValue.IsEmpty())
	{
		// Does nothing if the menu already shows this value, which may apply only after a restart.
		constexpr float Tolerance = 0.001f;
		const FVariant shown = GetDisplayValue();
		const bool isSame = value.GetType() == EVariantTypes::Float && shown.GetType() == EVariantTypes::Float
								? FMath::Abs(value.GetValue<float>() - shown.GetValue<float>()) <= Tolerance
								: value == shown;
		if (isSame)
		{
			return;
		}
	}
	UE_LOG(LogUserSetting, Verbose, TEXT("User setting (%s) changed pending value from %s to %s"), *GetId(),
		*VariantAsString(PendingValue), *VariantAsString(value));
	PendingValue = value;
	TellRow(&UQPDynamicOptionsRow::OnOptionValueUpdated);
	TellRow(&UQPDynamicOptionsRow::UpdatePendingIconsVisibilty);
}

bool UQPUserSettingApplyType::OnApply(bool markDirty)
{
	TellRow(&UQPDynamicOptionsRow::OnOptionApplied);
	// Marks the option as chosen by the player, so that presets do not change it.
	bIsDirty |= markDirty && !PendingValue.IsEmpty();
	const bool changes = !PendingValue.IsEmpty() && PendingValue != AppliedValue;
	if (changes)
	{
		UE_LOG(LogUserSetting, Verbose, TEXT("User setting (%s) changed applied value from %s to %s"), *GetId(),
			*VariantAsString(AppliedValue), *VariantAsString(PendingValue));
		AppliedValue = PendingValue;
		TryUpdateCvarValue();
		NotifySubscribers();
	}
	PendingValue.Empty();
	if (changes)
	{
		TellRow(&UQPDynamicOptionsRow::OnOptionValueUpdated);
	}
	return changes;
}

void UQPUserSettingApplyType::ForceSetValue(const FVariant& value, bool clearPending)
{
	UE_LOG(LogUserSetting, Verbose, TEXT("User setting (%s) Force set value from %s to %s"), *GetId(),
		*VariantAsString(AppliedValue), *VariantAsString(value));
	const FVariant former = GetAppliedValue();
	if (clearPending)
	{
		PendingValue.Empty();
	}
	AppliedValue = value;
	if (GetAppliedValue() != former)
	{
		NotifySubscribers();
	}
	TryUpdateCvarValue();
	TellRow(&UQPDynamicOptionsRow::OnOptionValueUpdated);
}

void UQPUserSettingApplyType::ResetToDefaultValue()
{
	TellRow(&UQPDynamicOptionsRow::OnOptionReverted);
	const FVariant former = GetAppliedValue();
	PendingValue.Empty();
	if (AppliedValue != DefaultValue &&
		!UserSetting->HasEditabilityDisqualifier(ESettingEditabilityDisqualifier::USED_NonReversible))
	{
		UE_LOG(LogUserSetting, Verbose, TEXT("User setting (%s) restore to default value from %s to %s"), *GetId(),
			*VariantAsString(AppliedValue), *VariantAsString(DefaultValue));
		AppliedValue = DefaultValue;
	}
	if (GetAppliedValue() != former)
	{
		TryUpdateCvarValue();
		NotifySubscribers();
	}
	// Default values need not be saved. Options with USED_NonReversible were not reset, so they may still need it.
	bIsDirty &= AppliedValue != DefaultValue;
	TellRow(&UQPDynamicOptionsRow::OnOptionValueUpdated);
}

void UQPUserSettingApplyType::ClearPendingChanges()
{
	if (!PendingValue.IsEmpty())
	{
		PendingValue.Empty();
		TellRow(&UQPDynamicOptionsRow::OnOptionValueUpdated);
	}
}

void UQPUserSettingApplyType::OverrideDefaultValue(const FVariant& value)
{
	if (value.GetType() != DefaultValue.GetType())
	{
		UE_LOG(LogUserSetting, Warning, TEXT("Failed to set override value for %s from %s to %s"), *GetId(),
			*VariantAsString(AppliedValue), *VariantAsString(value));
		return;
	}
	UE_LOG(LogUserSetting, Verbose, TEXT("User setting (%s) Override deault value from %s to %s"), *GetId(),
		*VariantAsString(DefaultValue), *VariantAsString(value));
	DefaultValue = value;
	if (!bIsDirty)
	{
		AppliedValue = value;
		TryUpdateCvarValue();
	}
}

// Subscribers

void UQPUserSettingApplyType::PurgeDeadSubscribers()
{
	Subscribers.RemoveAll([](const FOnOptionUpdated& subscriber) { return !subscriber.IsBound(); });
	DynamicSubscribers.RemoveAll([](const FOptionUpdated& subscriber) { return subscriber.IsCompactable(); });
}

void UQPUserSettingApplyType::AddSubscriber(const FOnOptionUpdated& subscriber)
{
	PurgeDeadSubscribers();
	Subscribers.Add(subscriber);
	TellOfSubscriber(TEXT("subscriber added"), subscriber.GetUObject());
}

void UQPUserSettingApplyType::AddSubscriber(const FOptionUpdated& subscriber)
{
	PurgeDeadSubscribers();
	DynamicSubscribers.Add(subscriber);
	TellOfSubscriber(TEXT("subscriber added"), subscriber.GetUObject());
}

void UQPUserSettingApplyType::RemoveSubscriber(const FOnOptionUpdated& subscriber)
{
	PurgeDeadSubscribers();
	const UObject* const object = subscriber.GetUObject();
	const int32 numRemoved =
		Subscribers.RemoveAll([object](const FOnOptionUpdated& other) { return other.GetUObject() == object; });
	TellOfSubscriber(
		numRemoved > 0 ? TEXT("subscriber succesfully removed") : TEXT("subscriber NOT succesfully removed"), object);
}

void UQPUserSettingApplyType::RemoveSubscriber(const FOptionUpdated& subscriber)
{
	PurgeDeadSubscribers();
	const int32 numRemoved =
		DynamicSubscribers.RemoveAll([&subscriber](const FOptionUpdated& other) { return other == subscriber; });
	TellOfSubscriber(numRemoved > 0 ? TEXT("subscriber succesfully removed") : TEXT("subscriber NOT succesfully removed"),
		subscriber.GetUObject());
}

void UQPUserSettingApplyType::RemoveObjectAsSubscriber(const UObject* object)
{
	PurgeDeadSubscribers();
	Subscribers.RemoveAll([object](const FOnOptionUpdated& subscriber) { return subscriber.IsBoundToObject(object); });
	DynamicSubscribers.RemoveAll([object](const FOptionUpdated& subscriber) { return subscriber.IsBoundToObject(object); });
	PendingAppliedValueChanged.RemoveAll(object);
	TellOfSubscriber(TEXT("subscriber removed"), object);
}

void UQPUserSettingApplyType::NotifySubscribers()
{
	PurgeDeadSubscribers();
	// Copies the arrays, because callbacks may add or remove subscribers.
	for (const FOnOptionUpdated& subscriber : TArray<FOnOptionUpdated>(Subscribers))
	{
		if (subscriber.IsBound())
		{
			TellOfSubscriber(TEXT("OnOptionUpdated called"), subscriber.GetUObject());
			subscriber.Execute(GetId(), GetAppliedValue());
		}
	}
	for (const FOptionUpdated& subscriber : TArray<FOptionUpdated>(DynamicSubscribers))
	{
		if (subscriber.IsBound())
		{
			TellOfSubscriber(TEXT("LegacyOptionUpdated called"), subscriber.GetUObject());
			subscriber.Execute(GetId());
		}
	}
}

void UQPUserSettingApplyType::TellOfSubscriber(const TCHAR* event, const UObject* subscriber) const
{
	UE_LOG(LogUserSetting, VeryVerbose, TEXT("User setting (%s) %s %s"), *GetId(), event, *GetNameSafe(subscriber));
}

// Console variable whose name is the id of the option

bool UQPUserSettingApplyType::OwnsConsoleVariable() const
{
	return UserSetting->UseCVar && GetOwnerOptionInterface()->IsGlobalManager();
}

void UQPUserSettingApplyType::TryRegisterCvarValue() const
{
	IConsoleManager& console = IConsoleManager::Get();
	if (!OwnsConsoleVariable())
	{
		return;
	}
	if (console.FindConsoleVariable(*GetId()))
	{
		TryUpdateCvarValue();
		return;
	}
	const FString help =
		UserSetting->DocString.TrimStartAndEnd().IsEmpty() ? UserSetting->ToolTip.ToString() : UserSetting->DocString;
	constexpr uint32 Flags = ECVF_RenderThreadSafe | ECVF_Scalability;
	switch (AppliedValue.GetType())
	{
	case EVariantTypes::Bool:
		console.RegisterConsoleVariable(*GetId(), AppliedValue.GetValue<bool>(), *help, Flags);
		break;
	case EVariantTypes::Int32:
		console.RegisterConsoleVariable(*GetId(), AppliedValue.GetValue<int32>(), *help, Flags);
		break;
	case EVariantTypes::Float:
		console.RegisterConsoleVariable(*GetId(), AppliedValue.GetValue<float>(), *help, Flags);
		break;
	default:
		return;
	}
	UE_LOG(LogConfig, Verbose, TEXT("Registerd Cvar: %s with value %s"), *GetId(), *VariantAsString(AppliedValue));
}

void UQPUserSettingApplyType::TryUpdateCvarValue() const
{
	IConsoleVariable* const variable = OwnsConsoleVariable() ? IConsoleManager::Get().FindConsoleVariable(*GetId()) : nullptr;
	if (!variable)
	{
		return;
	}
	// ECVF_SetByMask is the highest priority, so the player's choice replaces any earlier value.
	const FVariant value = GetAppliedValue();
	switch (value.GetType())
	{
	case EVariantTypes::Bool:
		variable->Set(value.GetValue<bool>(), ECVF_SetByMask);
		break;
	case EVariantTypes::Int32:
		variable->Set(value.GetValue<int32>(), ECVF_SetByMask);
		break;
	case EVariantTypes::Float:
		variable->Set(value.GetValue<float>(), ECVF_SetByMask);
		break;
	default:
		break;
	}
}

bool UQPUserSettingApplyType::CheckCvarValueForUpdates()
{
	const IConsoleVariable* const variable =
		OwnsConsoleVariable() ? IConsoleManager::Get().FindConsoleVariable(*GetId()) : nullptr;
	FVariant value;
	switch (variable ? AppliedValue.GetType() : EVariantTypes::Empty)
	{
	case EVariantTypes::Bool:
		value = FVariant(variable->GetBool());
		break;
	case EVariantTypes::Int32:
		value = FVariant(variable->GetInt());
		break;
	case EVariantTypes::Float:
		value = FVariant(variable->GetFloat());
		break;
	default:
		return false;
	}
	if (value == GetAppliedValue())
	{
		return false;
	}
	UE_LOG(LogUserSetting, Verbose, TEXT("User setting (%s) updated by cvar sink from %s to %s"), *GetId(),
		*VariantAsString(AppliedValue), *VariantAsString(value));
	ForceSetValue(value, true);
	MarkDirty();
	return true;
}

// Debug texts

FString UQPUserSettingApplyType::DescribeValues() const
{
	const bool isOverridden = DefaultValue != UserSetting->GetDefaultValue();
	return FString::Printf(TEXT("%s | applied: %s | pending: %s | default%s: %s"), *GetId(), *VariantAsString(AppliedValue),
		*VariantAsString(PendingValue), isOverridden ? TEXT("(Overridden)") : TEXT(""), *VariantAsString(DefaultValue));
}

void UQPUserSettingApplyType::GetDebugData(TArray<FString>& out_debugData) const
{
	out_debugData.Add(
		FString::Printf(TEXT("%s | global: %d"), *DescribeValues(), int32(GetOwnerOptionInterface()->IsGlobalManager())));
}

void UQPUserSettingApplyType_RequireGameRestart::GetDebugData(TArray<FString>& out_debugData) const
{
	out_debugData.Add(
		FString::Printf(TEXT("%s | pending game restart: %s"), *DescribeValues(), *VariantAsString(PendingAppliedValue)));
}

void UQPUserSettingApplyType_RequireSessionRestart::GetDebugData(TArray<FString>& out_debugData) const
{
	out_debugData.Add(
		FString::Printf(TEXT("%s | pending session restart: %s"), *DescribeValues(), *VariantAsString(PendingAppliedValue)));
}

// Options that update immediately

void UQPUserSettingApplyType_UpdateInstantly::SetValue(const FVariant& value)
{
	Super::SetValue(value);
	TryUpdateCvarValue();
	NotifySubscribers();
}

bool UQPUserSettingApplyType_UpdateInstantly::OnApply(bool markDirty)
{
	const bool wasPending = !PendingValue.IsEmpty();
	if (wasPending)
	{
		// The subscribers have already been called with this value, in SetValue(). Storing it here keeps Super::OnApply() from calling them
		// again.
		AppliedValue = PendingValue;
	}
	const bool changes = Super::OnApply(markDirty);
	if (wasPending)
	{
		TellRow(&UQPDynamicOptionsRow::UpdatePendingIconsVisibilty);
	}
	return changes;
}

void UQPUserSettingApplyType_UpdateInstantly::ClearPendingChanges()
{
	if (!PendingValue.IsEmpty())
	{
		PendingValue.Empty();
		TryUpdateCvarValue();
		NotifySubscribers();
		TellRow(&UQPDynamicOptionsRow::OnOptionValueUpdated);
	}
}

// Options that require a restart

FVariant UQPUserSettingApplyType_RequireRestart::GetDisplayValue() const
{
	return PendingValue.IsEmpty() && !PendingAppliedValue.IsEmpty() ? PendingAppliedValue : Super::GetDisplayValue();
}

FVariant UQPUserSettingApplyType_RequireRestart::GetPendingAppliedValue() const
{
	return PendingAppliedValue.IsEmpty() ? AppliedValue : PendingAppliedValue;
}

FVariant UQPUserSettingApplyType_RequireRestart::GetValueToSave() const
{
	return PendingAppliedValue.IsEmpty() ? Super::GetValueToSave() : PendingAppliedValue;
}

bool UQPUserSettingApplyType_RequireRestart::ForceSetPendingAppliedValue(const FVariant& value)
{
	PendingAppliedValue = value;
	return true;
}

bool UQPUserSettingApplyType_RequireRestart::OnApply(bool)
{
	if (!PendingValue.IsEmpty())
	{
		PendingAppliedValue = PendingValue;
		PendingValue.Empty();
		TellRow(&UQPDynamicOptionsRow::UpdatePendingIconsVisibilty);
		OnPendingAppliedOptionValueChanged().Broadcast(GetId(), PendingAppliedValue);
	}
	return false;
}

void UQPUserSettingApplyType_RequireRestart::ResetToDefaultValue()
{
	TellRow(&UQPDynamicOptionsRow::OnOptionReverted);
	PendingValue.Empty();
	PendingAppliedValue = IsDefaultValueApplied() ? FVariant() : DefaultValue;
	TellRow(&UQPDynamicOptionsRow::OnOptionValueUpdated);
}

void UQPUserSettingApplyType_RequireGameRestart::ForceSetValue(const FVariant& value, bool clearPending)
{
	PendingAppliedValue = value;
	Super::ForceSetValue(value, clearPending);
}

bool UQPUserSettingApplyType_RequireSessionRestart::OnApply(bool markDirty)
{
	if (IsInMainMenu())
	{
		PendingAppliedValue.Empty();
		return UQPUserSettingApplyType::OnApply(markDirty);
	}
	bIsDirty |= markDirty && !PendingValue.IsEmpty();
	return Super::OnApply(markDirty);
}

bool UQPUserSettingApplyType_RequireSessionRestart::ForceSetPendingAppliedValue(const FVariant& value)
{
	PendingAppliedValue = IsInMainMenu() ? FVariant() : value;
	return !IsInMainMenu();
}

void UQPUserSettingApplyType_RequireSessionRestart::OnPreSessionRestart()
{
	if (!PendingAppliedValue.IsEmpty())
	{
		ForceSetValue(FVariant(PendingAppliedValue), false);
		MarkDirty();
	}
}

void UQPUserSettingApplyType_RequireSessionRestart::ForceSetValue(const FVariant& value, bool clearPending)
{
	PendingAppliedValue.Empty();
	Super::ForceSetValue(value, clearPending);
}

void UQPUserSettingApplyType_RequireSessionRestart::ResetToDefaultValue()
{
	if (IsInMainMenu())
	{
		PendingAppliedValue.Empty();
		UQPUserSettingApplyType::ResetToDefaultValue();
		return;
	}
	Super::ResetToDefaultValue();
}
