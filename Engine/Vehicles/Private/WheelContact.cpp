#include "WheelContact.h"

#include "Components/PrimitiveComponent.h"
#include "Engine/HitResult.h"
#include "Simulation/RigidBody.h"
#include "SuspensionSystem.h"
#include "WheelSystem.h"

FWheelContact::FWheelContact(Chaos::FSimpleWheelSim& wheel, Chaos::FSimpleSuspensionSim& suspension, const FHitResult& hit,
	FRigidBody& body, const FTransform& chassis, double carriedMass, double deltaTime)
	: Wheel(wheel), Suspension(suspension), Body(body), DeltaTime(deltaTime), Place(hit.ImpactPoint)
{
	const UPrimitiveComponent* const ground = hit.GetComponent();
	GroundVelocity = ground ? ground->GetComponentVelocity() : FVector::ZeroVector;
	const FQuat steered = chassis.GetRotation() * FQuat(FVector::UpVector, FMath::DegreesToRadians(double(wheel.SteeringAngle)));
	Up.Direction = hit.ImpactNormal;
	Right.Direction = (Up.Direction ^ steered.GetAxisX()).GetSafeNormal();
	Forward.Direction = Right.Direction ^ Up.Direction;
	for (FRow* const row : {&Up, &Forward, &Right})
	{
		row->Ease = body.GetEase(Place, row->Direction);
	}

	Stiffness = suspension.Setup().SpringRate * Newton;
	Damping = 2 * suspension.Setup().DampingRatio * FMath::Sqrt(Stiffness * carriedMass);
	const double toRim = deltaTime / wheel.GetEffectiveRadius();
	MostBrake = wheel.BrakeTorque * toRim;
	Drive = wheel.DriveTorque * toRim + (wheel.Omega != 0 ? GetRimMass(wheel) * wheel.SlipSpeed : 0);
}

double FWheelContact::GetRimMass(const Chaos::FSimpleWheelSim& wheel)
{
	return wheel.Setup().WheelMass / 2;
}

FVector FWheelContact::GetVelocity() const
{
	return Body.GetVelocityAtPlace(Place) - GroundVelocity;
}

void FWheelContact::Push(FRow& row, double impulse)
{
	Body.ApplyImpulse(row.Direction * (impulse - row.Impulse), Place);
	row.Impulse = impulse;
}

void FWheelContact::Solve()
{
	Carry();
	Hold();
}

void FWheelContact::Carry()
{
	// Uses the compression at the end of this step. Otherwise, very stiff springs would oscillate.
	const double speed = (GetVelocity() | Up.Direction) - Up.Impulse * Up.Ease;
	const double resistance = DeltaTime * (Damping + DeltaTime * Stiffness);
	const double compression = FMath::Min(Suspension.Compression, Suspension.GetTravel());
	double impulse = (DeltaTime * Stiffness * compression - resistance * speed) / (1 + resistance * Up.Ease);
	// If the spring is compressed beyond its limit, pushes the chassis up until the compression is within the limit again.
	const double missing = Suspension.Compression - compression;
	if (missing > 0)
	{
		constexpr double Share = 0.2;
		constexpr double Fastest = 100;
		impulse = FMath::Max(impulse, (FMath::Min(missing * Share / DeltaTime, Fastest) - speed) / Up.Ease);
	}
	Push(Up, FMath::Max(impulse, 0.));
}

void FWheelContact::Hold()
{
	constexpr double RollingResistance = 0.015;
	constexpr double Reserve = 0.9;
	const Chaos::FSimpleWheelConfig& setup = Wheel.Setup();
	Grip = FMath::Max(Up.Impulse * setup.FrictionMultiplier, 1e-6);
	const double sideGrip = FMath::Max(Grip * setup.SideSlipModifier, 1e-6);
	const double drive = setup.TractionControlEnabled ? FMath::Clamp(Drive, -Grip * Reserve, Grip * Reserve) : Drive;
	const double mostBrake = MostBrake + Up.Impulse * RollingResistance;

	const FVector velocity = GetVelocity();
	Brake = FMath::Clamp(Brake - (velocity | Forward.Direction) / Forward.Ease, -mostBrake, mostBrake);
	const double along = drive + Brake;
	const double across = Right.Impulse - (velocity | Right.Direction) / Right.Ease;
	const double load = FMath::Max(FMath::Sqrt(FMath::Square(along / Grip) + FMath::Square(across / sideGrip)), 1.);
	Push(Forward, along / load);
	Push(Right, across / load);
}

void FWheelContact::Finish()
{
	Suspension.Force = float(Up.Impulse / DeltaTime / Newton);
	const FVector velocity = GetVelocity();
	const double speed = velocity | Forward.Direction;
	double rimSpeed = speed;
	const double missing = Drive + Brake - Forward.Impulse;
	if (FMath::Abs(missing) > 0.01 * Grip && !Wheel.Setup().TractionControlEnabled)
	{
		// The tire slips, because the engine spins the wheel or the brakes lock it.
		rimSpeed = FMath::Abs(Drive) > MostBrake ? speed + missing / GetRimMass(Wheel) : 0;
	}
	Wheel.Omega = float(rimSpeed / Wheel.GetEffectiveRadius());
	Wheel.SlipSpeed = float(rimSpeed - speed);
	Wheel.SkidSpeed = float(velocity | Right.Direction);
}
