#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "INotifyFieldValueChanged.generated.h"

namespace UE::FieldNotification
{
	/** A value whose changes are told: a property, or a function that computes it, marked FieldNotify. */
	struct FFieldId
	{
		FName Name;
		/** In the order of declaration, those of the parents first, properties before functions. */
		int32 Index = INDEX_NONE;

		bool IsValid() const { return Index != INDEX_NONE; }
		FName GetName() const { return Name; }
		bool operator==(const FFieldId& other) const { return Name == other.Name; }
	};

	/** Invalid when the class has no such field. */
	ENGINE_API FFieldId FindField(const UClass* type, FName name);
}

using FFieldValueChangedDelegate = TDelegate<void(UObject*, UE::FieldNotification::FFieldId)>;

UINTERFACE()
class ENGINE_API UNotifyFieldValueChanged : public UInterface
{
	GENERATED_BODY()
};

/** An object that tells of changes, field by field. */
class ENGINE_API INotifyFieldValueChanged
{
	GENERATED_BODY()

public:
	/** An invalid field gives an invalid handle. */
	virtual FDelegateHandle AddFieldValueChangedDelegate(
		UE::FieldNotification::FFieldId field, FFieldValueChangedDelegate listener) = 0;
	virtual bool RemoveFieldValueChangedDelegate(UE::FieldNotification::FFieldId field, FDelegateHandle handle) = 0;
	/** Everything that a listener added. */
	virtual int32 RemoveAllFieldValueChangedDelegates(const void* userObject) = 0;
	virtual void BroadcastFieldValueChanged(UE::FieldNotification::FFieldId field) = 0;
};
