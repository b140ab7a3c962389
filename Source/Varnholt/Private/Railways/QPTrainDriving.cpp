// Looking ahead, and driving by players

#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPLocomotiveMovementComponent.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPTrain.h"
#include "Railways/TrainConstants.h"

float AQPTrain::CalcBrakeDistance(float speed, float targetSpeed, float deceleration)
{
	return deceleration > 0 ? (FMath::Square(speed) - FMath::Square(targetSpeed)) * 0.5f / deceleration : 0.f;
}

float AQPTrain::CalcTargetAcceleration(float speed, float targetSpeed, float distance)
{
	return FMath::Max(FMath::Square(targetSpeed) - FMath::Square(speed), 0.f) * 0.5f / (FMath::Max(distance, 0.f) + 0.1f);
}

float AQPTrain::CalcTargetDeceleration(float speed, float targetSpeed, float distance)
{
	return FMath::Max(FMath::Square(speed) - FMath::Square(targetSpeed), 0.f) * 0.5f / (FMath::Max(distance, 0.f) + 1.f);
}

float AQPTrain::CalcTargetSpeed(float speed, float acceleration, float distance)
{
	return FMath::Sqrt(2 * acceleration * distance + FMath::Square(speed));
}

bool AQPTrain::LookAhead(const FChangedTrackEnds* changedEnds)
{
	const FRailroadTrackPosition position =
		mMultipleUnitMaster ? mMultipleUnitMaster->GetTrackPosition() : FRailroadTrackPosition::InvalidTrackPosition;
	UQPRailroadTrackConnectionComponent* const current = position.IsValid() ? position.GetForwardConnection() : nullptr;
	const float range = FMath::Max(mConsistData.MaxSpeedBrakeDistance, TrainConstants::SWITCH_INTERACTION_DISTANCE);
	const bool knowsTheWay =
		current && (current == mAtcData.CurrentConnection || mAtcData.AdvanceTargetPoints(current, range, changedEnds)) &&
		mAtcData.RefreshTargetPointsDistanceAndAspect(position.GetForwardOffset());
	if (knowsTheWay)
	{
		mAtcData.CurrentConnectionDistance = position.GetReverseOffset();
	}
	else
	{
		mAtcData.ClearPath();
	}
	return knowsTheWay;
}

void AQPTrain::TickAtc(float dt)
{
	check(mMultipleUnitMaster);
	FTrainAtcData& atc = mAtcData;
	if (!LookAhead())
	{
		return;
	}
	atc.Speed = FMath::Abs(mSimulationData.Velocity);
	atc.TargetSpeed = mConsistData.MaxSpeed;
	atc.BrakeDistance = CalcBrakeDistance(atc.Speed, 0, mConsistData.MaxAirBrakeDeceleration);
	atc.ForgetWhatIsNext();
	atc.UpdateNextRestrictiveSignal(mConsistData.MaxSpeedBrakeDistance);
	atc.UpdateNextSignal(mConsistData.MaxSpeedBrakeDistance);
	atc.UpdateNextSwitch(TrainConstants::SWITCH_INTERACTION_DISTANCE);

	FTrainAtcData::FRestrictiveSignal& next = atc.NextRestrictiveSignal;
	const float room = next.Distance - TrainConstants::RESTRICTED_SPEED_DISTANCE;
	if (next.Connection.IsValid() && room > 0)
	{
		// Takes the slope into account: Grade is positive if the track descends, which makes the brakes less effective.
		next.ApproachSpeed = TrainConstants::RESTRICTED_SPEED;
		const float slope = mConsistData.Mass > 0 ? mSimulationData.GravitationalForce * next.Grade / mConsistData.Mass : 0.f;
		const float deceleration = FMath::Max(mConsistData.MaxAirBrakeDeceleration - slope, 0.f);
		atc.TargetSpeed = CalcTargetSpeed(TrainConstants::RESTRICTED_SPEED, deceleration, room);
	}
	else if (next.Connection.IsValid())
	{
		next.ApproachSpeed = 0;
		atc.TargetSpeed = next.Distance >= next.StopOffset + 0.0001f ? TrainConstants::RESTRICTED_SPEED : 0.f;
	}
	if (atc.IsPathAbandoned)
	{
		atc.TargetSpeed = 0;
	}
	UpdateReadyToDock();
}

void AQPTrain::TickPlayerDriving(float dt)
{
	check(mMultipleUnitMaster);
	const int32 steering = mMultipleUnitMaster->GetLocomotiveMovementComponent()->GetSteering(true);
	UQPRailroadTrackConnectionComponent* const nextSwitch = mAtcData.NextSwitch.Connection.Get();
	if (steering != 0 && nextSwitch && nextSwitch->IsSwitchClear())
	{
		nextSwitch->SetSwitchPosition(nextSwitch->GetSwitchPosition() + steering);
	}
}
