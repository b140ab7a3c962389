#include "Environment/Foliage/QPFoliageInstancedSMC.h"

#include "Framework/QPBlueprintFunctionLibrary.h"

bool UQPFoliageInstancedSMC::ShouldRegisterToSignificanceManager() const
{
	const ECollisionEnabled::Type collision = GetCollisionEnabled();
	return collision == ECollisionEnabled::PhysicsOnly || collision == ECollisionEnabled::QueryAndPhysics;
}

void UQPFoliageInstancedSMC::OnRegister()
{
	Super::OnRegister();
	WaitForPlayers();
}

void UQPFoliageInstancedSMC::BeginPlay()
{
	Super::BeginPlay();
	// WaitForPlayers needs the significance manager. For the first levels of a world, it did not exist yet when OnRegister called
	// WaitForPlayers.
	WaitForPlayers();
}

void UQPFoliageInstancedSMC::WaitForPlayers()
{
	if (ShouldRegisterToSignificanceManager())
	{
		UQPBlueprintFunctionLibrary::AddToServerSideSignificanceOctTree(this);
	}
}

void UQPFoliageInstancedSMC::OnUnregister()
{
	Super::OnUnregister();
	if (ShouldRegisterToSignificanceManager())
	{
		UQPBlueprintFunctionLibrary::RemoveFromServerSideSignificanceOctTree(this);
	}
}

void UQPFoliageInstancedSMC::GainedNetSignificance_Implementation()
{
	mIsNetSignificant = true;
	CreatePhysicsState();
}

void UQPFoliageInstancedSMC::LostNetSignificance_Implementation()
{
	mIsNetSignificant = false;
	DestroyPhysicsState();
}

bool UQPFoliageInstancedSMC::ShouldCreatePhysicsState() const
{
	return mIsNetSignificant && Super::ShouldCreatePhysicsState();
}
