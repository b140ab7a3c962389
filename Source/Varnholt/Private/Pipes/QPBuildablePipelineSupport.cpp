#include "Pipes/QPBuildablePipelineSupport.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Holograms/Logistics/QPPipelineSupportHologram.h"
#include "Items/QPPoleDescriptor.h"
#include "Net/Replication.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "ProxmeshInstanceData.h"

AQPBuildablePipelineSupport::AQPBuildablePipelineSupport()
{
	mHologramClass = AQPPipelineSupportHologram::StaticClass();
	mSupportComponentDefaultMesh = CreateDefaultSubobject<UQPColoredInstanceMeshProxy>(TEXT("SupportMeshCompProxyHolder"));
	mSupportComponentDefaultMesh->SetupAttachment(RootComponent);
	mSupportComponentDefaultMesh->SetMobility(EComponentMobility::Static);
	mSupportComponentDefaultMesh->SetGenerateOverlapEvents(false);
	mSupportComponentDefaultMesh->SetCanEverAffectNavigation(false);
	mSupportComponentDefaultMesh->ComponentTags.Add(UQPPoleDescriptor::GetPoleMeshComponentTag());
	mSwatchGroup = UQPSwatchGroup_Pipeline::StaticClass();
}

void AQPBuildablePipelineSupport::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildablePipelineSupport, mLength, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildablePipelineSupport, mVerticalAngle, COND_InitialOnly);
}

TSubclassOf<UQPPipeConnectionComponentBase> AQPBuildablePipelineSupport::GetConnectionType_Implementation()
{
	return mSnapOnly0 ? mSnapOnly0->GetClass() : UQPPipeConnectionComponentBase::StaticClass();
}

UStaticMesh* AQPBuildablePipelineSupport::FindSupportMesh() const
{
	const TSubclassOf<UQPPoleDescriptor> descriptor(GetBuiltWithDescriptor());
	return descriptor ? UQPPoleDescriptor::FindBestHeightMesh(descriptor, mLength).Mesh : nullptr;
}

void AQPBuildablePipelineSupport::BeginPlay()
{
	mSupportMesh = FindSupportMesh();
	mSnapOnly0 = mSnapOnly0 ? mSnapOnly0.Get() : FindComponentByClass<UQPPipeConnectionComponentBase>();
	if (mSnapOnly0)
	{
		mSnapOnly0->SetPipeConnectionType(EPipeConnectionType::PCT_SNAP_ONLY);
	}
	ForEachComponent<USceneComponent>(false,
		[this](USceneComponent* component)
		{
			if (!mSupportLengthComponent && component->ComponentHasTag(UQPPoleDescriptor::GetPoleHeightComponentTag()))
			{
				mSupportLengthComponent = component;
			}
		});
	mSupportLengthComponent = mSupportLengthComponent ? mSupportLengthComponent.Get() : mSnapOnly0.Get();
	mBaseHeight = mSupportLengthComponent ? mSupportLengthComponent->GetRelativeLocation().Z : 0;
	if (mSupportMesh)
	{
		mSupportComponentDefaultMesh->SetStaticMesh(mSupportMesh);
		if (mCanContainLightweightInstances)
		{
			// The instance from GetActorLightweightInstanceData replaces the component.
			mSupportComponentDefaultMesh->SetVisibility(false);
			mSupportComponentDefaultMesh->SetCollisionEnabled(ECollisionEnabled::NoCollision);
		}
	}
	SetupConnectionComponent();
	Super::BeginPlay();
	if (HasAuthority())
	{
		SetNetDormancy(DORM_Initial);
	}
}

void AQPBuildablePipelineSupport::SetupConnectionComponent()
{
	// On clients, a replicated component gets its location from the server.
	if (mSupportLengthComponent && (HasAuthority() || !mSupportLengthComponent->GetIsReplicated()))
	{
		const FVector location = mSupportLengthComponent->GetRelativeLocation();
		mSupportLengthComponent->SetRelativeLocationAndRotation(
			FVector(location.X, location.Y, mBaseHeight + mLength), FRotator(mVerticalAngle, 0, 0).Quaternion());
	}
}

TArray<FInstanceData> AQPBuildablePipelineSupport::GetActorLightweightInstanceData_Implementation()
{
	if (!mCanContainLightweightInstances || !mSupportMesh)
	{
		return {};
	}
	FInstanceData instance;
	instance.Mesh = mSupportMesh;
	instance.RelativeTransform = mSupportComponentDefaultMesh->GetRelativeTransform();
	return {instance};
}
