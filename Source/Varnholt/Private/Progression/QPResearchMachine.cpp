#include "Progression/QPResearchMachine.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/StaticMeshComponent.h"
#include "Curves/CurveFloat.h"
#include "Engine/StaticMesh.h"
#include "Items/QPItemDescriptor.h"
#include "Net/Replication.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPResearchRecipe.h"
#include "Progression/QPSchematic.h"

UQPResearchMachine::UQPResearchMachine()
{
	SetIsReplicatedByDefault(true);
}

void UQPResearchMachine::BeginPlay()
{
	Super::BeginPlay();
	if (AQPResearchManager* const research = AQPResearchManager::Get(GetWorld()))
	{
		research->ResearchStartedDelegate.AddUniqueDynamic(this, &UQPResearchMachine::OnResearchStarted);
		research->ResearchCompletedDelegate.AddUniqueDynamic(this, &UQPResearchMachine::OnResearchConcluded);
		OnResearchStarted(research->GetResearchBeingConducted());
	}
}

void UQPResearchMachine::EndPlay(const EEndPlayReason::Type reason)
{
	if (AQPResearchManager* const research = AQPResearchManager::Get(GetWorld()))
	{
		research->ResearchStartedDelegate.RemoveAll(this);
		research->ResearchCompletedDelegate.RemoveAll(this);
	}
	Super::EndPlay(reason);
}

void UQPResearchMachine::SetResearchRecipe(TSubclassOf<UQPResearchRecipe> researchRecipe)
{
	GetOwner()->FlushNetDormancy();
	mCurrentResearchRecipe = researchRecipe;
}

void UQPResearchMachine::SetMachineUser(AQPCharacterPlayer* character)
{
	GetOwner()->FlushNetDormancy();
	mPlayerUsingMachine = character;
}

bool UQPResearchMachine::IsResearchBeingConducted() const
{
	const AQPResearchManager* const research = AQPResearchManager::Get(GetWorld());
	return research && research->IsAnyResearchBeingConducted();
}

void UQPResearchMachine::OnResearchStarted(TSubclassOf<UQPSchematic> schematic)
{
	const TArray<FItemAmount> cost =
		schematic && GetOwner()->HasAuthority() ? UQPSchematic::GetCost(schematic) : TArray<FItemAmount>();
	if (!cost.IsEmpty())
	{
		GetOwner()->FlushNetDormancy();
		mResearchingMesh = UQPItemDescriptor::GetItemMesh(cost[0].ItemClass);
		OnRep_ResearchMesh();
	}
}

void UQPResearchMachine::OnResearchConcluded(TSubclassOf<UQPSchematic>)
{
	if (GetOwner()->HasAuthority())
	{
		GetOwner()->FlushNetDormancy();
		mResearchingMesh = nullptr;
		OnRep_ResearchMesh();
	}
}

void UQPResearchMachine::SetResearchMeshComponent(UStaticMeshComponent* staticMeshComponent)
{
	mResearchingMeshComponent = staticMeshComponent;
	// Shows the mesh if it was set before the component.
	OnRep_ResearchMesh();
}

void UQPResearchMachine::OnRep_ResearchMesh()
{
	if (!mResearchingMeshComponent)
	{
		return;
	}
	if (mResearchingMesh && mItemScaleCurve)
	{
		const float percent = mItemScaleCurve->GetFloatValue(float(mResearchingMesh->GetBounds().SphereRadius));
		mResearchingMeshComponent->SetRelativeScale3D(FVector(percent > 0.f ? percent * 0.01f : 1.f));
	}
	mResearchingMeshComponent->SetStaticMesh(mResearchingMesh);
	mResearchingMeshComponent->SetVisibility(mResearchingMesh != nullptr, true);
}

void UQPResearchMachine::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPResearchMachine, mCurrentResearchRecipe);
	DOREPLIFETIME(UQPResearchMachine, mPlayerUsingMachine);
	DOREPLIFETIME(UQPResearchMachine, mResearchingMesh);
}
