#pragma once

#include "Common/QPSaveInterface.h"
#include "UObject/Object.h"
#include "QPTargetPointLinkedList.generated.h"

class AQPTargetPoint;

/** Route of a truck in saves of older versions. When the truck is loaded, it converts this list to an AQPDrivingTargetList. */
UCLASS()
class VARNHOLT_API UQPTargetPointLinkedList : public UObject, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	bool ShouldSave_Implementation() const override { return true; }

	UPROPERTY(SaveGame)
	TObjectPtr<AQPTargetPoint> mFirst;
	UPROPERTY(SaveGame)
	TObjectPtr<AQPTargetPoint> mLast;
	UPROPERTY(SaveGame)
	TObjectPtr<AQPTargetPoint> mCurrentTarget;
};
