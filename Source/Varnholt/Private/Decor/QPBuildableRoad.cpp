#include "Decor/QPBuildableRoad.h"

#include "Holograms/Structures/QPRoadHologram.h"
#include "Net/Replication.h"
#include "Splines/QPSplineComponent.h"
#include "Splines/SplineBuildings.h"
#include "VarnholtLog.h"
#include "Vehicles/QPRoadConnectionComponent.h"

AQPBuildableRoad::AQPBuildableRoad()
{
	mHologramClass = AQPRoadHologram::StaticClass();
	const auto setup = [this](USceneComponent* component)
	{
		component->SetupAttachment(RootComponent);
		component->SetMobility(EComponentMobility::Static);
	};
	mConnection0 = CreateDefaultSubobject<UQPRoadConnectionComponent>(TEXT("Connection0"));
	setup(mConnection0);
	mConnection0->SetMobility(EComponentMobility::Movable);
	mConnection1 = CreateDefaultSubobject<UQPRoadConnectionComponent>(TEXT("Connection1"));
	setup(mConnection1);
	mConnection1->SetMobility(EComponentMobility::Movable);
	mSplineComponent = CreateDefaultSubobject<UQPSplineComponent>(TEXT("SplineComponent"));
	setup(mSplineComponent);
}

void AQPBuildableRoad::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildableRoad, mSplineData, COND_InitialOnly);
}

void AQPBuildableRoad::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	FSplineBuildings::RemoveEndlessLine(mSplineData);
}

void AQPBuildableRoad::BeginPlay()
{
	Super::BeginPlay();
	FSplineBuildings::RemoveEndlessLineOfServer(*this, mSplineData);
	if (mSplineData.Num() < 2)
	{
		UE_LOG(LogBuilding, Error, TEXT("%s is no road: it has %d points."), *GetName(), mSplineData.Num());
		return;
	}
	mSplineComponent->ClearSplinePoints(false);
	for (const FSplinePointData& point : mSplineData)
	{
		mSplineComponent->AddSplinePointFromData(point, ESplineCoordinateSpace::Local, false);
	}
	mSplineComponent->UpdateSpline();
	mSplineComponent->UpdateSplineMeshes();
	ApplyMeshPrimitiveData(GetCustomizationData_Native());
	const FSplinePointData& first = mSplineData[0];
	const FSplinePointData& last = mSplineData.Last();
	mConnection0->SetRelativeLocationAndRotation(first.Location, (-first.LeaveTangent).Rotation());
	mConnection1->SetRelativeLocationAndRotation(last.Location, last.ArriveTangent.Rotation());
}
