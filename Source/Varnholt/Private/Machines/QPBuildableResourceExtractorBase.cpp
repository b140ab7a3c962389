#include "Machines/QPBuildableResourceExtractorBase.h"

#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "Holograms/Structures/QPResourceExtractorHologram.h"
#include "Net/Replication.h"
#include "Resources/QPResourceDescriptor.h"
#include "Resources/QPResourceNode.h"
#include "VarnholtLog.h"

AQPBuildableResourceExtractorBase::AQPBuildableResourceExtractorBase(const FObjectInitializer& initializer) : Super(initializer)
{
	mHologramClass = AQPResourceExtractorHologram::StaticClass();
	mCanChangePotential = true;
}

void AQPBuildableResourceExtractorBase::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildableResourceExtractorBase, mExtractableResource, COND_InitialOnly);
}

void AQPBuildableResourceExtractorBase::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority() && !IsValid(mExtractableResource.GetObject()) && mTryFindMissingResource)
	{
		mExtractableResource = TryFindMissingResource();
	}
	if (IsValid(mExtractableResource.GetObject()))
	{
		OnExtractableResourceSet();
	}
}

void AQPBuildableResourceExtractorBase::Destroyed()
{
	if (HasAuthority() && IsValid(mExtractableResource.GetObject()))
	{
		DisconnectExtractableResource();
	}
	Super::Destroyed();
}

void AQPBuildableResourceExtractorBase::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	if (!IsValid(mExtractableResource.GetObject()))
	{
		mExtractableResource = mExtractResourceNode.Get();
		UE_CLOG(!mExtractResourceNode, LogFactory, Warning,
			TEXT("No specified extractable resource interface and could not be infer resource from node."));
	}
	mExtractResourceNode = nullptr;
}

void AQPBuildableResourceExtractorBase::SetExtractableResource(
	const TScriptInterface<IQPExtractableResourceInterface>& extractableInterface)
{
	check(IsValid(extractableInterface.GetObject()));
	check(extractableInterface->IsOccupied() == false);
	mExtractableResource = extractableInterface;
	OnExtractableResourceSet();
}

void AQPBuildableResourceExtractorBase::SetResourceNode(AQPResourceNode* resourceNode)
{
	check(resourceNode);
	SetExtractableResource(resourceNode);
}

void AQPBuildableResourceExtractorBase::OnExtractableResourceSet()
{
	if (HasAuthority() && mExtractableResource->CanBecomeOccupied())
	{
		mExtractableResource->SetIsOccupied(true);
	}
}

bool AQPBuildableResourceExtractorBase::DisconnectExtractableResource()
{
	if (!IsValid(mExtractableResource.GetObject()) || !mExtractableResource->CanBecomeOccupied())
	{
		return false;
	}
	UE_CLOG(!mExtractableResource->IsOccupied(), LogGame, Warning, TEXT("Destroyed miner on resource node that wasn't occupied"));
	mExtractableResource->SetIsOccupied(false);
	mExtractableResource = nullptr;
	return true;
}

bool AQPBuildableResourceExtractorBase::CanOccupyResource(const TScriptInterface<IQPExtractableResourceInterface>& resource) const
{
	return resource && !resource->IsOccupied() && IsAllowedOnResource(resource);
}

bool AQPBuildableResourceExtractorBase::IsAllowedOnResource(
	const TScriptInterface<IQPExtractableResourceInterface>& resource) const
{
	if (!resource || (mRestrictToNodeType && !resource.GetObject()->IsA(mRestrictToNodeType)))
	{
		return false;
	}
	const TSubclassOf<UQPResourceDescriptor> type = resource->GetResourceClass();
	return (!mOnlyAllowCertainResources || mAllowedResources.Contains(type)) &&
		   mAllowedResourceForms.Contains(UQPItemDescriptor::GetForm(type));
}

UParticleSystem* AQPBuildableResourceExtractorBase::GetMiningParticle() const
{
	return mExtractableResource ? UQPResourceDescriptor::GetFactoryMiningParticle(mExtractableResource->GetResourceClass())
								: nullptr;
}

AActor* AQPBuildableResourceExtractorBase::TryFindMissingResource()
{
	constexpr float Radius = 200;
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByObjectType(overlaps, GetActorLocation(), FQuat::Identity, FCollisionObjectQueryParams::AllObjects,
		FCollisionShape::MakeSphere(Radius));
	for (const FOverlapResult& overlap : overlaps)
	{
		if (CanOccupyResource(overlap.GetActor()))
		{
			return overlap.GetActor();
		}
	}
	return nullptr;
}
