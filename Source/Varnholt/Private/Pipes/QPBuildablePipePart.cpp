#include "Pipes/QPBuildablePipePart.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Holograms/Logistics/QPPipePartHologram.h"
#include "Items/QPPoleDescriptor.h"
#include "Net/Replication.h"
#include "Pipes/QPPipeConnectionComponentBase.h"

AQPBuildablePipePart::AQPBuildablePipePart(const FObjectInitializer& initializer) : Super(initializer)
{
	mHologramClass = AQPPipePartHologram::StaticClass();
	mSupportComponentDefaultMesh = CreateDefaultSubobject<UQPColoredInstanceMeshProxy>(TEXT("SupportMeshCompProxyHolder"));
	mSupportComponentDefaultMesh->SetupAttachment(RootComponent);
	mSupportComponentDefaultMesh->SetMobility(EComponentMobility::Static);
	mSupportComponentDefaultMesh->SetGenerateOverlapEvents(false);
	mSupportComponentDefaultMesh->ComponentTags.Add(UQPPoleDescriptor::GetPoleMeshComponentTag());
}

void AQPBuildablePipePart::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildablePipePart, mLength, COND_InitialOnly);
}

void AQPBuildablePipePart::BeginPlay()
{
	mConnection0 = mConnection0 ? mConnection0.Get() : FindComponentByClass<UQPPipeConnectionComponentBase>();
	if (const TSubclassOf<UQPPoleDescriptor> descriptor(GetBuiltWithDescriptor()); descriptor)
	{
		if (UStaticMesh* const mesh = UQPPoleDescriptor::FindBestHeightMesh(descriptor, mLength).Mesh)
		{
			mSupportComponentDefaultMesh->SetStaticMesh(mesh);
		}
	}
	Super::BeginPlay();
}
