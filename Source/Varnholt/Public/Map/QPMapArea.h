#pragma once

#include "Internationalization/Text.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPMapArea.generated.h"

/** A property that several areas share, e.g. that they are deserts. There are no instances, only the class is used. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPMapAreaZoneDescriptor : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	void GetZoneType(FString& out_zoneType) const { out_zoneType = mZoneType; }

protected:
	UPROPERTY(EditDefaultsOnly)
	FString mZoneType;
};

/** A part of the world with its own name. There are no instances, only the class is used. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPMapArea : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static FText GetAreaDisplayName(TSubclassOf<UQPMapArea> inClass)
	{
		const UQPMapArea* const area = inClass ? inClass.GetDefaultObject() : nullptr;
		return !area ? FText() : area->mUserSetDisplayName.IsEmpty() ? area->mDisplayName : area->mUserSetDisplayName;
	}
	/** Null if the area belongs to no zone. */
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPMapAreaZoneDescriptor> GetZoneType(TSubclassOf<UQPMapArea> inClass)
	{
		return inClass ? inClass.GetDefaultObject()->mZoneType : nullptr;
	}

protected:
	UPROPERTY(EditDefaultsOnly)
	FText mDisplayName;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPMapAreaZoneDescriptor> mZoneType;
	/** Name that is shown instead of mDisplayName. Ignored if it is empty. */
	UPROPERTY(EditDefaultsOnly)
	FText mUserSetDisplayName;
};
