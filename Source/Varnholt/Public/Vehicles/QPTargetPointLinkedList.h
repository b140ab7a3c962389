#pragma once

#include "Saving/QPSaveInterface.h"
#include "UObject/Object.h"
#include "QPTargetPointLinkedList.generated.h"

class AQPTargetPoint;

/** A truck's route as older saves have it. The truck makes an AQPDrivingTargetList of it when it is loaded. */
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
