#include "Decor/Signs/QPBuildableSignBase.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Decor/Signs/QPBuildableSignSupport.h"

AQPBuildableSignBase::AQPBuildableSignBase()
{
	mFactoryTickFunction.bCanEverTick = false;
	mFactoryTickFunction.bStartWithTickEnabled = false;
	mMeshComponentProxy = CreateDefaultSubobject<UQPColoredInstanceMeshProxy>(TEXT("SignMeshProxy"));
	mMeshComponentProxy->SetupAttachment(RootComponent);
	mMeshComponentProxy->SetMobility(EComponentMobility::Static);
	mMeshComponentProxy->SetGenerateOverlapEvents(false);
}

void AQPBuildableSignBase::BeginPlay()
{
	for (AQPBuildableSignSupport* const pole : mSignPoles)
	{
		if (IsValid(pole))
		{
			pole->SetPoleScale(mPoleScale);
		}
	}
	Super::BeginPlay();
}

void AQPBuildableSignBase::AddSignPole(AQPBuildableSignSupport* pole)
{
	mSignPoles.Add(pole);
	pole->SetPoleScale(mPoleScale);
}

void AQPBuildableSignBase::GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const
{
	Super::GetChildDismantleActors_Implementation(out_childDismantleActors);
	for (AQPBuildableSignSupport* const pole : mSignPoles)
	{
		if (IsValid(pole))
		{
			out_childDismantleActors.AddUnique(pole);
		}
	}
}
