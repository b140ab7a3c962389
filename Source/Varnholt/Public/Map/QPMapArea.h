#pragma once

#include "Internationalization/Text.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPMapArea.generated.h"

/** What several areas have in common, e.g. that they are deserts. Never made: the class says everything. */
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

/** A part of the world with a name of its own. Never made: the class says everything. */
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
	/** Null for areas that are like no other. */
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
	/** In place of the other one, when it is not empty. */
	UPROPERTY(EditDefaultsOnly)
	FText mUserSetDisplayName;
};
