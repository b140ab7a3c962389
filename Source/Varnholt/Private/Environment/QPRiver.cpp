#include "Environment/QPRiver.h"

#include "Character/QPCharacterMovementComponent.h"
#include "Components/BoxComponent.h"
#include "Components/CapsuleComponent.h"
#include "Components/SplineComponent.h"
#include "Components/SplineMeshComponent.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/Character.h"
#include "Materials/MaterialInstanceDynamic.h"

/** Half the height of a collision box of the river, in cm. The top of each box is at the surface. */
constexpr double HalfDepth = 250.;

AQPRiver::AQPRiver()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = false;
	mSplineComponent = CreateDefaultSubobject<USplineComponent>(TEXT("RiverSpline"));
	mSplineComponent->SetMobility(EComponentMobility::Static);
	RootComponent = mSplineComponent;
}

void AQPRiver::OnConstruction(const FTransform& transform)
{
	Super::OnConstruction(transform);
	if (mSplineMesh)
	{
		FixupSplinePoints();
		ConstructMesh();
		ConstructVolumes();
	}
}

void AQPRiver::BeginPlay()
{
	Super::BeginPlay();
	UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
}

void AQPRiver::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
}

// Shape of the river

void AQPRiver::FixupSplinePoints()
{
	for (int32 index = 0; index < mSplineComponent->GetNumberOfSplinePoints(); ++index)
	{
		const FVector scale = mSplineComponent->GetScaleAtSplinePoint(index);
		if (scale.Z < 1.)
		{
			mSplineComponent->SetScaleAtSplinePoint(index, FVector(scale.X, scale.Y, 1.), false);
		}
	}
	mSplineComponent->UpdateSpline();
}

void AQPRiver::ConstructMesh()
{
	for (USplineMeshComponent* const piece : mSplineMeshComponents)
	{
		piece->DestroyComponent();
	}
	mSplineMeshComponents.Empty();
	const USplineComponent& line = *mSplineComponent;
	const int32 count = line.GetNumberOfSplineSegments();
	for (int32 index = 0; index < count; ++index)
	{
		const FVector startScale = line.GetScaleAtSplinePoint(index);
		const FVector endScale = line.GetScaleAtSplinePoint(index + 1);
		USplineMeshComponent* const piece = NewObject<USplineMeshComponent>(this);
		piece->SetupAttachment(RootComponent);
		piece->SetMobility(EComponentMobility::Static);
		piece->SetForwardAxis(ESplineMeshAxis::X, false);
		piece->SetStaticMesh(mSplineMesh);
		piece->SetMaterial(0, mBaseMaterial);
		piece->SetStartAndEnd(line.GetLocationAtSplinePoint(index, ESplineCoordinateSpace::Local),
			line.GetTangentAtSplinePoint(index, ESplineCoordinateSpace::Local),
			line.GetLocationAtSplinePoint(index + 1, ESplineCoordinateSpace::Local),
			line.GetTangentAtSplinePoint(index + 1, ESplineCoordinateSpace::Local), false);
		piece->SetStartScale(FVector2D(startScale.Y, 1.), false);
		piece->SetEndScale(FVector2D(endScale.Y, 1.), false);

		// Material data: flow rate at both ends (Z of the scale), fading, segment index and number of segments.
		piece->SetDefaultCustomPrimitiveDataFloat(1, float(FMath::Clamp(startScale.Z, 0.01, 100.)));
		piece->SetDefaultCustomPrimitiveDataFloat(2, float(FMath::Clamp(endScale.Z, 0.01, 100.)));
		if (index == 0 && bFadeIn)
		{
			piece->SetDefaultCustomPrimitiveDataFloat(3, bSideFadeIn ? 2.f : 1.f);
		}
		else if (index == count - 1 && bFadeOut)
		{
			piece->SetDefaultCustomPrimitiveDataFloat(3, bSideFadeOut ? 4.f : 3.f);
		}
		piece->SetDefaultCustomPrimitiveDataFloat(4, float(index));
		piece->SetDefaultCustomPrimitiveDataFloat(5, float(count));
		piece->UpdateMesh();
		piece->RegisterComponent();
		mSplineMeshComponents.Add(piece);
	}
}

void AQPRiver::ConstructVolumes()
{
	for (UBoxComponent* const box : mOverlappingShapes)
	{
		box->DestroyComponent();
	}
	mOverlappingShapes.Empty();
	const float length = mSplineComponent->GetSplineLength();
	const int32 count = mVolumePrecision > 0.f ? FMath::RoundToInt(length / mVolumePrecision) : 0;
	const float step = length / float(FMath::Max(count, 1));
	const double halfWidth = mSplineMesh->GetBounds().BoxExtent.Y * 1.15;
	for (int32 index = 0; index < count; ++index)
	{
		const FTransform place = mSplineComponent->GetTransformAtDistanceAlongSpline(
			(float(index) + 0.5f) * step, ESplineCoordinateSpace::Local, true);
		UBoxComponent* const box = NewObject<UBoxComponent>(this);
		box->SetupAttachment(RootComponent);
		box->SetRelativeLocationAndRotation(place.GetLocation() - FVector(0, 0, HalfDepth), place.GetRotation());
		box->SetMobility(EComponentMobility::Static);
		// The boxes overlap, so that there are no gaps in a bend.
		box->SetBoxExtent(FVector(0.625 * step, place.GetScale3D().Y * halfWidth, HalfDepth));
		box->RegisterComponent();
		box->OnComponentBeginOverlap.AddUniqueDynamic(this, &AQPRiver::OnBoxBeginOverlap);
		mOverlappingShapes.Add(box);
	}
}

void AQPRiver::SetupMaterialValues(UMaterialInstanceDynamic* material) const
{
	if (material)
	{
		for (const auto& [name, value] : mScalarParameters)
		{
			material->SetScalarParameterValue(FName(*name), value);
		}
		for (const auto& [name, value] : mVectorParameters)
		{
			material->SetVectorParameterValue(FName(*name), value);
		}
	}
}

float AQPRiver::GetRiverLocationHeightOffset(FVector location, float multiplier) const
{
	// A wave lasts one second, so whole seconds make no difference.
	const double time = FMath::Fmod(GetWorld()->GetTimeSeconds(), 1.);
	const auto wave = [time](double place, double length)
	{ return length != 0. ? FMath::Sin(2.f * UE_PI * float(place / length + time)) : 0.f; };
	return (wave(location.Y, BuoyancyScale.Y) + wave(location.X, BuoyancyScale.X)) * BuoyancyMaxIntensity *
		   FMath::Max(multiplier, 0.01f);
}

// Current of the water

FVector AQPRiver::GetPushAt(const FVector& location, float mass) const
{
	/** Frame length in seconds for which the flow rate was tuned. The push does not depend on the real frame rate. */
	constexpr double Frame = 1. / 60;
	constexpr double Downstream = 5000.;
	const FVector middle = mSplineComponent->FindLocationClosestToWorldLocation(location, ESplineCoordinateSpace::World);
	const FVector direction = mSplineComponent->FindDirectionClosestToWorldLocation(location, ESplineCoordinateSpace::World);
	const double strength = FMath::Clamp(mSplineComponent->FindScaleClosestToWorldLocation(location).Z * 0.01, 0., 1.);
	return (middle - location + direction * Downstream) * (strength * mDefaultFlowRate * Frame / FMath::Max(mass, 1.f));
}

FVector AQPRiver::GetPushOn(const ACharacter& character)
{
	TArray<const AQPRiver*, TInlineAllocator<4>> rivers;
	for (const FOverlapInfo& overlap : character.GetCapsuleComponent()->GetOverlapInfos())
	{
		const UPrimitiveComponent* const other = overlap.OverlapInfo.GetComponent();
		if (const AQPRiver* const river = other ? Cast<AQPRiver>(other->GetOwner()) : nullptr)
		{
			rivers.AddUnique(river);
		}
	}
	FVector push = FVector::ZeroVector;
	for (const AQPRiver* const river : rivers)
	{
		push += river->GetPushAt(character.GetActorLocation(), character.GetCharacterMovement()->Mass);
	}
	return push;
}

void AQPRiver::OnBoxBeginOverlap(UPrimitiveComponent*, AActor* otherActor, UPrimitiveComponent*, int32, bool, const FHitResult&)
{
	const ACharacter* const character = Cast<ACharacter>(otherActor);
	if (character && !Cast<UQPCharacterMovementComponent>(character->GetCharacterMovement()))
	{
		SetActorTickEnabled(true);
	}
}

void AQPRiver::Tick(float dt)
{
	Super::Tick(dt);
	TArray<AActor*> inside;
	for (const UBoxComponent* const box : mOverlappingShapes)
	{
		TArray<AActor*> found;
		box->GetOverlappingActors(found, ACharacter::StaticClass());
		for (AActor* const actor : found)
		{
			inside.AddUnique(actor);
		}
	}
	bool isAnybodyInside = false;
	for (AActor* const actor : inside)
	{
		UCharacterMovementComponent* const movement = CastChecked<ACharacter>(actor)->GetCharacterMovement();
		if (!Cast<UQPCharacterMovementComponent>(movement))
		{
			isAnybodyInside = true;
			if (movement->IsSwimming())
			{
				movement->AddForce(GetPushAt(actor->GetActorLocation(), movement->Mass) * movement->Mass);
			}
		}
	}
	SetActorTickEnabled(isAnybodyInside);
}
