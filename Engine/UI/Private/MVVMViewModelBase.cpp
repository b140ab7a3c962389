#include "MVVMViewModelBase.h"

#include "UObject/Property.h"

namespace UE::FieldNotification
{
	static bool FindField(const UClass* type, FFieldId& field, int32& count)
	{
		if (!type)
		{
			return false;
		}
		if (FindField(type->GetSuperClass(), field, count))
		{
			return true;
		}
		const auto matches = [&field, &count](FName name, bool notifies)
		{
			field.Index = notifies && name == field.Name ? count : INDEX_NONE;
			count += notifies;
			return field.IsValid();
		};
		for (const FProperty* property : TFieldIterator<FProperty>(type, EIncludeSuperFlag::ExcludeSuper))
		{
			if (matches(property->GetFName(), property->HasAnyPropertyFlags(CPF_FieldNotify)))
			{
				return true;
			}
		}
		for (const UFunction* function : TFieldIterator<UFunction>(type, EIncludeSuperFlag::ExcludeSuper))
		{
			if (matches(function->GetFName(), function->HasAnyFunctionFlags(FUNC_FieldNotify)))
			{
				return true;
			}
		}
		return false;
	}

	FFieldId FindField(const UClass* type, FName name)
	{
		FFieldId field{name};
		int32 count = 0;
		FindField(type, field, count);
		return field;
	}
}

FDelegateHandle UMVVMViewModelBase::AddFieldValueChangedDelegate(
	UE::FieldNotification::FFieldId field, FFieldValueChangedDelegate listener)
{
	return field.IsValid() ? Listeners.FindOrAdd(field.Name).Add(MoveTemp(listener)) : FDelegateHandle();
}

bool UMVVMViewModelBase::RemoveFieldValueChangedDelegate(UE::FieldNotification::FFieldId field, FDelegateHandle handle)
{
	FFieldListeners* const listeners = Listeners.Find(field.Name);
	return listeners && listeners->Remove(handle);
}

int32 UMVVMViewModelBase::RemoveAllFieldValueChangedDelegates(const void* userObject)
{
	int32 removed = 0;
	for (auto& [field, listeners] : Listeners)
	{
		removed += listeners.RemoveAll(userObject);
	}
	return removed;
}

void UMVVMViewModelBase::BroadcastFieldValueChanged(UE::FieldNotification::FFieldId field)
{
	if (const FFieldListeners* const listeners = Listeners.Find(field.Name))
	{
		listeners->Broadcast(this, field);
	}
}

void UMVVMViewModelBase::BroadcastField(FName field)
{
	if (Listeners.Contains(field))
	{
		BroadcastFieldValueChanged(UE::FieldNotification::FindField(GetClass(), field));
	}
}
