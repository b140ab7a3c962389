#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "INotifyFieldValueChanged.generated.h"

namespace UE::FieldNotification
{
	/** A value that notifies listeners about changes: a property or a function that is marked FieldNotify. */
	struct FFieldId
	{
		FName Name;
		/**
		 * Position among the fields of the class, in order of declaration. Fields of parent classes come first. Within a class, properties
		 * come before functions.
		 */
		int32 Index = INDEX_NONE;

		bool IsValid() const { return Index != INDEX_NONE; }
		FName GetName() const { return Name; }
		bool operator==(const FFieldId& other) const { return Name == other.Name; }
	};

	/** Returns an invalid id if the class has no such field. */
	ENGINE_API FFieldId FindField(const UClass* type, FName name);
}

using FFieldValueChangedDelegate = TDelegate<void(UObject*, UE::FieldNotification::FFieldId)>;

UINTERFACE()
class ENGINE_API UNotifyFieldValueChanged : public UInterface
{
	GENERATED_BODY()
};

/** An object that notifies listeners when one of its fields changes. */
class ENGINE_API INotifyFieldValueChanged
{
	GENERATED_BODY()

public:
	/** Returns an invalid handle if the field is invalid. */
	virtual FDelegateHandle AddFieldValueChangedDelegate(
		UE::FieldNotification::FFieldId field, FFieldValueChangedDelegate listener) = 0;
	virtual bool RemoveFieldValueChangedDelegate(UE::FieldNotification::FFieldId field, FDelegateHandle handle) = 0;
	virtual int32 RemoveAllFieldValueChangedDelegates(const void* userObject) = 0;
	virtual void BroadcastFieldValueChanged(UE::FieldNotification::FFieldId field) = 0;
};
