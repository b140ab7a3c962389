#include "Conveyors/QPBuildablePole.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Items/QPPoleDescriptor.h"
#include "Net/Replication.h"
#include "ProxmeshInstanceData.h"

const FName AQPBuildablePole::MeshComponentName = TEXT("PoleComponentProxy");

AQPBuildablePole::AQPBuildablePole(const FObjectInitializer&)
{
	mPoleComponentProxy = CreateDefaultSubobject<UQPColoredInstanceMeshProxy>(MeshComponentName);
	if (mPoleComponentProxy)
	{
		mPoleComponentProxy->SetupAttachment(RootComponent);
		mPoleComponentProxy->SetMobility(EComponentMobility::Static);
		mPoleComponentProxy->SetGenerateOverlapEvents(false);
		mPoleComponentProxy->ComponentTags.Add(UQPPoleDescriptor::GetPoleMeshComponentTag());
	}
	mSnapOnly0 = CreateDefaultSubobject<UQPFactoryConnectionComponent>(TEXT("SnapOnly0"));
	mSnapOnly0->SetupAttachment(RootComponent);
	mSnapOnly0->SetMobility(EComponentMobility::Static);
	mSnapOnly0->ComponentTags.Add(UQPPoleDescriptor::GetPoleHeightComponentTag());
	mSnapOnly0->SetDirection(EFactoryConnectionDirection::FCD_SNAP_ONLY);
	mSnapOnly0->SetConnectorClearance(0.f);
}

AQPBuildablePoleLightweight::AQPBuildablePoleLightweight(const FObjectInitializer& initializer)
	: Super(initializer.DoNotCreateDefaultSubobject(MeshComponentName))
{
}

void AQPBuildablePole::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildablePole, mHeight, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPBuildablePole, mSelectedPoleVersion, COND_InitialOnly);
}

UStaticMesh* AQPBuildablePole::GetPoleMesh() const
{
	const TSubclassOf<UQPPoleDescriptor> descriptor(GetBuiltWithDescriptor());
	if (mSelectedPoleVersion == INDEX_NONE)
	{
		return descriptor ? UQPPoleDescriptor::FindBestHeightMesh(descriptor, mHeight).Mesh : nullptr;
	}
	TArray<FPoleHeightMesh> meshes =
		mPoleLightweightDataCDO ? mPoleLightweightDataCDO->mPoleVariations : TArray<FPoleHeightMesh>();
	if (descriptor && meshes.IsEmpty())
	{
		UQPPoleDescriptor::GetHeightMeshes(descriptor, meshes);
	}
	return meshes.IsValidIndex(mSelectedPoleVersion) ? meshes[mSelectedPoleVersion].Mesh : nullptr;
}

void AQPBuildablePole::BeginPlay()
{
	const TSubclassOf<UQPPoleDescriptor> descriptor(GetBuiltWithDescriptor());
	TArray<FPoleHeightMesh> meshes;
	if (descriptor)
	{
		UQPPoleDescriptor::GetHeightMeshes(descriptor, meshes);
	}
	if (mSelectedPoleVersion == INDEX_NONE && descriptor)
	{
		const UStaticMesh* const best = UQPPoleDescriptor::FindBestHeightMesh(descriptor, mHeight).Mesh;
		mSelectedPoleVersion = int8(meshes.IndexOfByPredicate([best](const FPoleHeightMesh& mesh) { return mesh.Mesh == best; }));
	}
	if (mPoleComponentProxy && meshes.IsValidIndex(mSelectedPoleVersion))
	{
		mPoleComponentProxy->SetStaticMesh(meshes[mSelectedPoleVersion].Mesh);
	}
	SetupConnectionComponent();
	Super::BeginPlay();
	if (HasAuthority())
	{
		SetNetDormancy(DORM_Initial);
	}
}

void AQPBuildablePole::SetupConnectionComponent()
{
	// A static component can only be moved while it is not registered.
	mSnapOnly0->UnregisterComponent();
	const FVector location = mSnapOnly0->GetRelativeLocation();
	mSnapOnly0->SetRelativeLocation(FVector(location.X, location.Y, mHeight));
	mSnapOnly0->RegisterComponent();
}

TArray<FInstanceData> AQPBuildablePole::GetActorLightweightInstanceData_Implementation()
{
	const TArray<FInstanceData> variations =
		mInstanceDataCDO && mCanContainLightweightInstances ? mInstanceDataCDO->GetInstanceData() : TArray<FInstanceData>();
	return variations.IsValidIndex(mSelectedPoleVersion) ? TArray<FInstanceData>({variations[mSelectedPoleVersion]})
														 : TArray<FInstanceData>();
}

void AQPBuildablePole::SetupInstances_Native(bool initialHidden)
{
	if (!GetIsDismantled())
	{
		SpawnInstances(GetActorLightweightInstanceData_Implementation(), initialHidden);
	}
}
