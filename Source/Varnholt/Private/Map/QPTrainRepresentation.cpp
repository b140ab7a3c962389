#include "Map/QPTrainRepresentation.h"

#include "Railways/QPTrain.h"
#include "Settings/QPCompassMaterialSettings.h"

bool UQPTrainRepresentation::IsWarningIndicatorVisible(const AActor* actor, FLinearColor& out_color) const
{
	const AQPTrain* const train = Cast<AQPTrain>(actor);
	if (!train)
	{
		return false;
	}
	const UQPCompassMaterialSettings* const settings = UQPCompassMaterialSettings::Get();
	const bool isStuck = train->GetTrainStatus() == ETrainStatus::TS_SelfDriving &&
						 train->GetSelfDrivingError() != ESelfDrivingLocomotiveError::SDLE_NoError;
	const FLinearColor* color =
		isStuck ? settings->mTrainSelfDrivingErrorWarningColorOverrides.Find(train->GetSelfDrivingError()) : nullptr;
	color = color ? color : settings->mTrainStatusWarningColors.Find(train->GetTrainStatus());
	out_color = color ? *color : out_color;
	return isStuck || train->GetTrainStatus() == ETrainStatus::TS_Derailed;
}
