#include "Railways/QPBuildableRailroadBridge.h"

#include "Holograms/Logistics/QPRailroadBridgeHologram.h"
#include "Net/Replication.h"
#include "Splines/QPSplineComponent.h"
#include "Splines/SplineBuildings.h"
#include "VarnholtLog.h"

AQPBuildableRailroadBridge::AQPBuildableRailroadBridge()
{
	mHologramClass = AQPRailroadBridgeHologram::StaticClass();
	mSplineComponent = CreateDefaultSubobject<UQPSplineComponent>(TEXT("SplineComponent"));
	mSplineComponent->SetupAttachment(RootComponent);
	mSplineComponent->SetCollisionProfileName(TEXT("BuildingMesh"));
}

void AQPBuildableRailroadBridge::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildableRailroadBridge, mSplineData, COND_InitialOnly);
}

void AQPBuildableRailroadBridge::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	FSplineBuildings::RemoveEndlessLine(mSplineData);
}

void AQPBuildableRailroadBridge::BeginPlay()
{
	Super::BeginPlay();
	FSplineBuildings::RemoveEndlessLineOfServer(*this, mSplineData);
	if (mSplineData.Num() >= 2)
	{
		FSplineBuildings::FillSpline(mSplineComponent, mSplineData);
		mSplineComponent->UpdateSplineMeshes();
		ApplyMeshPrimitiveData(GetCustomizationData_Native());
		return;
	}
	UE_LOG(LogGame, Error, TEXT("%s has %d points, but a bridge needs two. It is removed."), *GetName(), mSplineData.Num());
	if (HasAuthority())
	{
		SetLifeSpan(0.001f);
	}
}

float AQPBuildableRailroadBridge::GetLength() const
{
	return mSplineComponent->GetSplineLength();
}
