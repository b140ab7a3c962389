#include "Blueprints/QPBuildableBlueprintDesigner.h"

#include "Blueprints/QPBlueprintSubsystem.h"
#include "Components/BoxComponent.h"
#include "Net/Replication.h"

AQPBuildableBlueprintDesigner::AQPBuildableBlueprintDesigner()
{
	mCollisionComponent = CreateDefaultSubobject<UBoxComponent>(TEXT("BoxComponent"));
	mCollisionComponent->SetupAttachment(RootComponent);
	mCollisionComponent->SetMobility(EComponentMobility::Static);
}

void AQPBuildableBlueprintDesigner::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableBlueprintDesigner, mBuildables);
}

void AQPBuildableBlueprintDesigner::BeginPlay()
{
	Super::BeginPlay();
	if (AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld()))
	{
		blueprints->AddBlueprintDesigner(this);
	}
}

void AQPBuildableBlueprintDesigner::EndPlay(const EEndPlayReason::Type reason)
{
	if (AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld()))
	{
		blueprints->RemoveBlueprintDesigner(this);
	}
	Super::EndPlay(reason);
}

double AQPBuildableBlueprintDesigner::GetFloorHeight() const
{
	return mCollisionComponent->GetRelativeLocation().Z +
		   mCollisionComponent->GetUnscaledBoxExtent().Z * mCollisionComponent->GetComponentScale().Z;
}

bool AQPBuildableBlueprintDesigner::IsLocationInsideDesigner(const FVector& location) const
{
	constexpr double Tolerance = 10.;
	const FVector size = GetBlueprintDesignerSize();
	const FVector local = GetActorQuat().UnrotateVector(location - GetFloorCenter());
	return FMath::Abs(local.X) <= size.X / 2 + Tolerance && FMath::Abs(local.Y) <= size.Y / 2 + Tolerance &&
		   local.Z >= -Tolerance && local.Z <= size.Z + Tolerance;
}

bool AQPBuildableBlueprintDesigner::IsTransformOnPerimeterOfDesigner(const FTransform& transform) const
{
	constexpr double Tolerance = 1.;
	const FVector local = GetActorQuat().UnrotateVector(transform.GetLocation() - GetFloorCenter());
	const FVector2D beyond = FVector2D(local).GetAbs() - FVector2D(GetBlueprintDesignerSize()) / 2;
	const double toEdge =
		beyond.GetMax() > 0 ? FVector2D(FMath::Max(beyond.X, 0.), FMath::Max(beyond.Y, 0.)).Size() : -beyond.GetMax();
	return toEdge < Tolerance || (IsLocationInsideDesigner(transform.GetLocation()) && local.Z < Tolerance);
}
