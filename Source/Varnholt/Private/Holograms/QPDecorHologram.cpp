#include "Holograms/QPDecorHologram.h"

#include "Components/StaticMeshComponent.h"
#include "Decor/QPBuildableDecor.h"
#include "Items/QPDecorDescriptor.h"
#include "Net/Replication.h"

void AQPDecorHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPDecorHologram, mDecorMesh, COND_InitialOnly);
}

void AQPDecorHologram::BeginPlay()
{
	// mDecorMesh has to be set before Super::BeginPlay creates the meshes.
	if (const TSubclassOf<UQPDecorDescriptor> descriptor = GetItemDescriptor().Get())
	{
		mDecorMesh = UQPDecorDescriptor::GetDecorMesh(descriptor);
	}
	Super::BeginPlay();
}

USceneComponent* AQPDecorHologram::SetupComponent(
	USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName, const FName& attachSocketName)
{
	USceneComponent* const component = Super::SetupComponent(attachParent, componentTemplate, componentName, attachSocketName);
	if (UStaticMeshComponent* const mesh = componentName == TEXT("MainMesh") ? Cast<UStaticMeshComponent>(component) : nullptr)
	{
		mesh->SetStaticMesh(mDecorMesh);
	}
	return component;
}

void AQPDecorHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	CastChecked<AQPBuildableDecor>(inBuildable)->SetDecorMesh(mDecorMesh);
}
