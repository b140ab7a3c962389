#include "Decor/Signs/QPBuildableSignSupport.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Holograms/Structures/QPSignPoleHologram.h"
#include "Items/QPPoleDescriptor.h"
#include "Net/Replication.h"
#include "ProxmeshInstanceData.h"

AQPBuildableSignSupport::AQPBuildableSignSupport()
{
	mHologramClass = AQPSignPoleHologram::StaticClass();
	mPoleComponentProxy = CreateDefaultSubobject<UQPColoredInstanceMeshProxy>(TEXT("PoleComponentProxy"));
	mPoleComponentProxy->SetupAttachment(RootComponent);
	mPoleComponentProxy->SetMobility(EComponentMobility::Stationary);
	mPoleComponentProxy->SetGenerateOverlapEvents(false);
	mPoleComponentProxy->ComponentTags.Add(UQPPoleDescriptor::GetPoleMeshComponentTag());
}

void AQPBuildableSignSupport::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildableSignSupport, mHeight, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildableSignSupport, mPoleMesh, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildableSignSupport, mPoleScale, COND_InitialOnly);
}

void AQPBuildableSignSupport::BeginPlay()
{
	if (const TSubclassOf<UQPPoleDescriptor> descriptor(GetBuiltWithDescriptor()); descriptor)
	{
		mPoleMesh = UQPPoleDescriptor::FindBestHeightMesh(descriptor, mHeight).Mesh;
	}
	if (mPoleMesh && !mCanContainLightweightInstances)
	{
		mPoleComponentProxy->SetStaticMesh(mPoleMesh);
	}
	Super::BeginPlay();
	SetPoleScale(mPoleScale);
	if (HasAuthority())
	{
		SetNetDormancy(DORM_Initial);
	}
}

bool AQPBuildableSignSupport::ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const
{
	return Cast<AQPSignPoleHologram>(hologram) != nullptr;
}

void AQPBuildableSignSupport::OnBuildEffectActorFinished()
{
	Super::OnBuildEffectActorFinished();
	SetPoleScale(mPoleScale);
}

void AQPBuildableSignSupport::SetPoleScale(const FVector2D& scale)
{
	mPoleScale = scale;
	if (IsPlayingBuildEffect())
	{
		return;
	}
	const FVector meshScale = GetInstanceScale();
	mPoleComponentProxy->SetRelativeScale3D(meshScale);
	for (FInstanceHandle* const handle : GetLightweightInstanceHandles().Handles)
	{
		handle->SetScale(meshScale);
	}
}

TArray<FInstanceData> AQPBuildableSignSupport::GetActorLightweightInstanceData_Implementation()
{
	constexpr float SeenFrom = 40000.f;
	if (!mCanContainLightweightInstances || !mPoleMesh)
	{
		return {};
	}
	FInstanceData instance;
	instance.Mesh = mPoleMesh;
	instance.DrawDistance = SeenFrom;
	return {instance};
}
