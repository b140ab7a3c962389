// Train movement in a frame: driving, forces and new positions

#include "Engine/World.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPLocomotiveMovementComponent.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainReplicationActor.h"

void AQPRailroadSubsystem::TickTrainDriving(float dt)
{
	for (AQPTrain* const train : mTrains)
	{
		if (!train)
		{
			continue;
		}
		if (train->GetMultipleUnitMaster())
		{
			train->TickAtc(dt);
		}
		if (train->IsSelfDrivingEnabled())
		{
			train->TickSelfDriving(dt);
		}
		else if (train->IsPlayerDriven())
		{
			train->TickPlayerDriving(dt);
		}
	}
}

void AQPRailroadSubsystem::UpdateSimulationData(AQPTrain* train)
{
	check(train);
	FTrainSimulationData& data = train->mSimulationData;
	data.SimulatedVehicles.Reset();
	data.SimulatedMovements.Reset();
	data.BoundsCenter = FVector::ZeroVector;
	for (AQPRailroadVehicle* const vehicle : train->mConsistData.Vehicles)
	{
		UQPRailroadVehicleMovementComponent* const movement =
			IsValid(vehicle) ? vehicle->GetRailroadVehicleMovementComponent() : nullptr;
		if (movement)
		{
			data.SimulatedVehicles.Add(vehicle);
			data.SimulatedMovements.Add(movement);
			data.BoundsCenter += vehicle->GetActorLocation();
		}
	}
	data.BoundsCenter /= FMath::Max(data.SimulatedVehicles.Num(), 1);
	data.BoundsRadius = train->mConsistData.Length / 2;
	const AQPLocomotive* const master = train->GetMultipleUnitMaster();
	data.MasterMovement = IsValid(master) ? master->GetLocomotiveMovementComponent() : nullptr;
}

void AQPRailroadSubsystem::PreTickTrainMovement(float dt)
{
	for (AQPTrain* const train : mTrains)
	{
		if (!train)
		{
			continue;
		}
		UpdateSimulationData(train);
		FTrainSimulationData& data = train->mSimulationData;
		if (data.MasterMovement)
		{
			data.MasterMovement->TickMasterInput(dt);
		}
		for (UQPRailroadVehicleMovementComponent* const movement : data.SimulatedMovements)
		{
			if (movement != data.MasterMovement)
			{
				movement->TickSlaveInput(dt, data.MasterMovement);
			}
		}
		for (AQPRailroadVehicle* const vehicle : data.SimulatedVehicles)
		{
			vehicle->UpdatePower();
		}
	}
	// Only the server detects collisions. Clients follow its trains.
	if (HasAuthority())
	{
		FindNearTrains();
	}
}

static void SumForces(FTrainSimulationData& data, float dt)
{
	data.GravitationalForce = data.TractiveForce = data.GradientForce = 0;
	data.ResistiveForce = data.AirBrakingForce = data.DynamicBrakingForce = 0;
	for (UQPRailroadVehicleMovementComponent* const movement : data.SimulatedMovements)
	{
		movement->TickTractionAndFriction(dt);
		data.GravitationalForce += movement->GetGravitationalForce();
		data.TractiveForce += movement->GetTractiveForce() * movement->GetOrientation();
		data.GradientForce += movement->GetGradientForce();
		data.ResistiveForce += movement->GetResistiveForce();
		data.AirBrakingForce += movement->GetAirBrakingForce();
		data.DynamicBrakingForce += movement->GetDynamicBrakingForce();
	}
}

/** Returns the new velocity. Braking forces can stop a train, but never push it back. */
static float Accelerate(const FTrainSimulationData& data, const FTrainConsist& consist, float dt)
{
	constexpr float Full = 0.99f;
	const float momentum = (data.TractiveForce + data.GradientForce) * dt + consist.Mass * data.Velocity;
	const float way = FMath::Sign(momentum);
	// At full braking, the downhill force is added to the braking force, so that the train also stops on steep tracks.
	const bool isFull = data.AirBrakingForce > consist.MaxAirBrakingEffort * Full;
	const float pull = isFull ? FMath::Max(way * data.GradientForce, 0.f) : 0.f;
	const float braking = (data.AirBrakingForce + data.ResistiveForce + data.DynamicBrakingForce + pull) * dt;
	return consist.Mass > 0 ? (momentum - way * FMath::Min(FMath::Abs(momentum), braking)) / consist.Mass : 0.f;
}

void AQPRailroadSubsystem::TickTrainMovement(float dt)
{
	for (AQPTrain* const train : mTrains)
	{
		if (!train || train->mSimulationData.SimulatedMovements.IsEmpty())
		{
			continue;
		}
		FTrainSimulationData& data = train->mSimulationData;
		SumForces(data, dt);
		data.FirstVehicle = data.SimulatedVehicles[0];
		if (train->IsDerailed())
		{
			data.Velocity = 0;
			continue;
		}
		if (train->HasPendingCollision())
		{
			continue;
		}
		data.Velocity = train->IsDocked() ? 0.f : Accelerate(data, train->mConsistData, dt);
		const float correction = HasAuthority() ? 0.f : CorrectClientTrain(train, dt);
		MoveTrain(train, (data.Velocity + correction) * dt, dt);
	}
}

float AQPRailroadSubsystem::CorrectClientTrain(AQPTrain* train, float dt) const
{
	if (!IsValid(train->mTrainReplicationActor.Get()) || !train->mTrainReplicationActor->GetLastServerSimulationState().IsValid())
	{
		return 0;
	}
	FTrainSimulationData& data = train->mSimulationData;
	const FTrainReplicatedSimulationData& server = train->mTrainReplicationActor->GetLastServerSimulationState();
	const FRailroadTrackPosition here = server.FirstVehicle->GetTrackPosition();
	const double age = GetWorld()->GetTimeSeconds() - server.ReceiveTime;
	float error = mClientSimulationResetDistance;
	if (here.IsValid())
	{
		FVector theirLocation;
		FVector ourLocation;
		FVector direction;
		server.FirstVehiclePosition.GetWorldLocationAndDirection(theirLocation, direction);
		here.GetWorldLocationAndDirection(ourLocation, direction);
		const FVector way = theirLocation - ourLocation;
		const double side = (way | direction) * (server.FirstVehicle->IsOrientationReversed() ? -1 : 1) >= 0 ? 1 : -1;
		error = float(side * way.Size() + server.Velocity * age);
	}
	if (!here.IsValid() || FMath::Abs(error) > mClientSimulationResetDistance)
	{
		server.FirstVehicle->SetTrackPosition(server.FirstVehiclePosition);
		data.Velocity = server.Velocity;
		return 0;
	}
	// Stops the train at the same place as on the server. Throttle and brakes alone are not exact enough.
	data.CatchStopOffset = here.Track == server.FirstVehiclePosition.Track ? server.CatchStopOffset : -1.f;
	if (!train->IsDocked())
	{
		data.Velocity = FMath::Lerp(data.Velocity, server.Velocity, FMath::Min(dt * mClientVelocityCorrectionFactor, 1.f));
		// On the server, another train may be in the way. Clients detect no collisions, and would drive into that train.
		if (server.Velocity == 0 && data.Velocity * error < 0)
		{
			// Share of the speed that the train loses per second, for each cm that it is too far ahead
			constexpr float Damping = 0.3f;
			data.Velocity *= FMath::Max(1 - FMath::Abs(error) * Damping * dt, 0.f);
		}
	}
	// The location of a slow train is corrected faster. At high speed, players would notice such a strong correction.
	constexpr float KilometresPerHourTenth = 0.0036f;
	const float slowness = FMath::Clamp(1 - FMath::Abs(data.Velocity * KilometresPerHourTenth), 0.f, 1.f);
	return (slowness + 1) * error * mClientPositionCorrectionFactor;
}

void AQPRailroadSubsystem::MoveTrain(AQPTrain* train, float distance, float dt)
{
	constexpr double LargestGap = 100;
	FTrainSimulationData& data = train->mSimulationData;
	const bool isForwards = data.Velocity >= 0;
	const float direction = isForwards ? 1.f : -1.f;
	const int32 numVehicles = data.SimulatedVehicles.Num();
	const AQPRailroadVehicle* predecessor = nullptr;
	for (int32 index = 0; index < numVehicles; ++index)
	{
		const int32 place = isForwards ? index : numVehicles - 1 - index;
		AQPRailroadVehicle* const vehicle = data.SimulatedVehicles[place];
		UQPRailroadVehicleMovementComponent* const movement = data.SimulatedMovements[place];
		const float orientation = movement->GetOrientation();
		const float endStop = 0.45f * vehicle->GetLength();
		FRailroadTrackPosition position = vehicle->GetTrackPosition();
		float moved = 0;
		if (!predecessor)
		{
			data.FirstVehicle = vehicle;
			if (position.IsValid())
			{
				position = MoveLeadVehicle(train, vehicle, distance, dt);
			}
		}
		else if (predecessor->GetTrackPosition().IsValid())
		{
			// The vehicle in front has already moved by `distance` in this frame. `lag` is the gap before this movement.
			const float coupling = GetCouplingDistance(vehicle->GetLength(), predecessor->GetLength());
			const double gap = FVector::Dist(predecessor->GetActorLocation(), vehicle->GetActorLocation()) - coupling;
			const float lag = float(gap) - distance * direction;
			if (position.IsValid() && FMath::Abs(gap) <= LargestGap)
			{
				MoveTrackPosition(position, (2 * lag * direction * dt + distance) * orientation, moved, endStop);
			}
			else
			{
				const float predecessorOrientation = predecessor->IsOrientationReversed() ? -1.f : 1.f;
				position = predecessor->GetTrackPosition();
				position.Forward *= predecessorOrientation * orientation;
				MoveTrackPosition(position, -coupling * direction * orientation, moved, endStop);
			}
		}
		if (!position.IsValid())
		{
			data.Velocity = 0;
			movement->SetForwardSpeed(0);
			predecessor = vehicle;
			continue;
		}

		const FRailroadTrackPosition former = vehicle->GetTrackPosition();
		if (HasAuthority() && former.IsValid() && former.Track != position.Track)
		{
			// A vehicle that enters a switch from one of its branches moves the switch to that branch.
			UQPRailroadTrackConnectionComponent* const behind =
				movement->GetOrientation() * distance >= 0 ? position.GetReverseConnection() : position.GetForwardConnection();
			const int32 switchPosition = behind ? behind->GetSwitchPositionForTrack(former.Track.Get()) : INDEX_NONE;
			if (switchPosition != INDEX_NONE)
			{
				behind->SetSwitchPosition(switchPosition);
			}
		}
		vehicle->SetTrackPosition(position);
		movement->SetForwardSpeed(data.Velocity);
		movement->MoveVehicle(dt, position);
		predecessor = vehicle;
	}
}

FRailroadTrackPosition AQPRailroadSubsystem::MoveLeadVehicle(
	AQPTrain* train, AQPRailroadVehicle* vehicle, float& inout_distance, float dt)
{
	constexpr float Nothing = 1e-8f;
	FTrainSimulationData& data = train->mSimulationData;
	const FRailroadTrackPosition start = vehicle->GetTrackPosition();
	const float orientation = vehicle->IsOrientationReversed() ? -1.f : 1.f;
	if (data.CatchStopOffset >= 0)
	{
		// The train must not move beyond its stopping place.
		const float room = FMath::Max(start.GetReverseOffset() - data.CatchStopOffset, 0.f);
		const float sign = FMath::Sign(data.Velocity);
		if (sign * inout_distance + 0.0001f > room)
		{
			inout_distance = room * sign;
			data.Velocity = 0;
		}
		else
		{
			// On a client, `room` may be 0 here, because the train has to move back to its position on the server.
			data.Velocity -= data.Velocity * FMath::Min(FMath::Abs(data.Velocity) * dt / FMath::Max(room, Nothing), 1.f);
		}
		if (FMath::Abs(data.Velocity) <= Nothing)
		{
			data.CatchStopOffset = -1;
		}
	}

	const float endStop = 0.45f * vehicle->GetLength();
	FRailroadTrackPosition position = start;
	float moved = 0;
	if (!MoveTrackPosition(position, inout_distance * orientation, moved, endStop))
	{
		inout_distance = orientation * moved;
		data.Velocity = 0;
	}
	if (HasAuthority() && FMath::Abs(inout_distance) > Nothing)
	{
		const FRailroadHitResult hit = SolveVehicleCollisions(train, vehicle, start, position, inout_distance);
		if (hit.Time < 1)
		{
			inout_distance *= hit.Time;
			position = start;
			MoveTrackPosition(position, inout_distance * orientation, moved, endStop);
			OnTrainHit(train, vehicle, hit);
		}
	}
	return position;
}

/** Pushes away actors in front of a train. Only needed near players, because far from players, trains have no collision. */
static void PushAside(const FTrainSimulationData& train, float dt)
{
	constexpr float Slow = 10;
	AQPRailroadVehicle* const first = train.FirstVehicle;
	if (IsValid(first) && FMath::Abs(train.Velocity) > Slow && !first->IsSimulated() && !first->IsDerailed())
	{
		first->PushAside(
			first->GetActorForwardVector() * (first->IsOrientationReversed() ? -train.Velocity : train.Velocity), dt);
	}
}

void AQPRailroadSubsystem::PostTickTrainMovement(float dt)
{
	for (const AQPTrain* const train : mTrains)
	{
		if (train)
		{
			PushAside(train->mSimulationData, dt);
		}
	}
	if (!HasAuthority())
	{
		return;
	}
	TickPendingCollisions();
	for (AQPTrain* const train : mTrains)
	{
		AQPTrainReplicationActor* const actor = train ? train->mTrainReplicationActor.Get() : nullptr;
		if (!actor)
		{
			continue;
		}
		const FTrainSimulationData& data = train->mSimulationData;
		FTrainReplicatedSimulationData state;
		if (data.FirstVehicle)
		{
			state.FirstVehicle = data.FirstVehicle;
			state.FirstVehiclePosition = data.FirstVehicle->GetTrackPosition();
			state.Velocity = data.Velocity;
			state.CatchStopOffset = data.CatchStopOffset;
		}
		actor->SetServerSimulationState(state);
	}
}
