#include "Holograms/Logistics/QPSplineHologram.h"

#include "Net/Replication.h"

AQPSplineHologram::AQPSplineHologram()
{
	mSplineComponent = CreateDefaultSubobject<USplineComponent>(TEXT("mSplineComponent"));
	mSplineComponent->SetupAttachment(RootComponent);
	mSplineComponent->SetMobility(EComponentMobility::Movable);
	mSplineComponent->ClearSplinePoints();
	mSplineData.SetNum(2);
}

void AQPSplineHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPSplineHologram, mSplineData);
	DOREPLIFETIME(AQPSplineHologram, mBuildStep);
}

void AQPSplineHologram::BeginPlay()
{
	Super::BeginPlay();
	mBuildStep = ESplineHologramBuildStep::SHBS_FindStart;
	check(mSplineComponent);
	OnRep_SplineData();
}

void AQPSplineHologram::OnRep_SplineData()
{
	if (HasActorBegunPlay() || IsActorBeginningPlay())
	{
		UpdateSplineComponent();
	}
}

void AQPSplineHologram::GetLastSplineData(FSplinePointData& out_data) const
{
	if (!mSplineData.IsEmpty())
	{
		out_data = mSplineData.Last();
	}
}

void AQPSplineHologram::UpdateSplineComponent()
{
	constexpr ESplineCoordinateSpace::Type local = ESplineCoordinateSpace::Local;
	mSplineComponent->ClearSplinePoints(false);
	for (const FSplinePointData& point : mSplineData)
	{
		mSplineComponent->AddSplinePointFromData(point, local, false);
	}
	mSplineComponent->UpdateSpline();
	UpdateClearanceData();
}
