#include "Resources/QPPortableMiner.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/MeshComponent.h"
#include "Customization/QPPlayerLook.h"
#include "Equipment/QPEquipment.h"
#include "Interface/QPHUD.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Resources/QPResourceNode.h"

AQPPortableMiner::AQPPortableMiner()
{
	PrimaryActorTick.bCanEverTick = true;
	bReplicates = true;
	SetReplicateMovement(true);
	mOutputInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("OutputInventory"));
}

void AQPPortableMiner::BeginPlay()
{
	Super::BeginPlay();
	mOutputInventory->SetDefaultSize(mInventorySize);
	// Skipped on clients if replication has already called OnRep_OwningPlayerState with an owner.
	if (HasAuthority() || !IsValid(mOwningPlayerState.Get()))
	{
		OnRep_OwningPlayerState(nullptr);
	}
}

void AQPPortableMiner::EndPlay(const EEndPlayReason::Type reason)
{
	if (reason == EEndPlayReason::Destroyed)
	{
		// Objects that lie on this miner fall to the ground.
		AQPItemPickup_Spawnable::LetFall(GetWorld(), GetComponentsBoundingBox());
	}
	Super::EndPlay(reason);
}

void AQPPortableMiner::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPortableMiner, mExtractResourceNode);
	DOREPLIFETIME(AQPPortableMiner, mCurrentExtractProgress);
	DOREPLIFETIME(AQPPortableMiner, mOwningPlayerState);
	DOREPLIFETIME(AQPPortableMiner, mIsProducing);
}

bool AQPPortableMiner::CanProduce() const
{
	return IsValid(mExtractResourceNode.Get()) && mExtractResourceNode->HasAnyResources() &&
		   mOutputInventory->HasEnoughSpaceForStack(FInventoryStack(1, mExtractResourceNode->GetResourceClass()));
}

void AQPPortableMiner::Tick(float dt)
{
	Super::Tick(dt);
	if (!HasAuthority())
	{
		return;
	}
	const bool canProduce = CanProduce();
	if (mIsProducing && canProduce)
	{
		TickProducing(dt);
	}
	else if (mIsProducing)
	{
		StopProducing();
	}
	else if (canProduce)
	{
		mOutputInventory->SetAllowedItemOnIndex(0, mExtractResourceNode->GetResourceClass());
		StartProducing();
	}
}

void AQPPortableMiner::TickProducing(float dt)
{
	mCurrentExtractProgress += dt / (mExtractResourceNode->GetExtractionSpeedMultiplier() * mExtractCycleTime);
	if (mCurrentExtractProgress >= 1.f)
	{
		const int32 amount = mExtractResourceNode->ExtractResource(1);
		mOutputInventory->AddStack(FInventoryStack(amount, mExtractResourceNode->GetResourceClass()));
		mCurrentExtractProgress -= 1.f;
	}
}

void AQPPortableMiner::GetDismantleInventoryReturns(TArray<FInventoryStack>& out_returns) const
{
	TArray<FInventoryStack> stacks;
	mOutputInventory->GetInventoryStacks(stacks);
	for (const FInventoryStack& stack : stacks)
	{
		UQPInventoryLibrary::MergeInventoryItem(out_returns, stack);
	}
}

void AQPPortableMiner::SetOwningPlayerState(AQPPlayerState* playerState)
{
	if (HasAuthority() && playerState != mOwningPlayerState)
	{
		OnRep_OwningPlayerState(Exchange(mOwningPlayerState, playerState));
	}
}

void AQPPortableMiner::OnRep_OwningPlayerState(AQPPlayerState* previousOwner)
{
	if (IsValid(previousOwner))
	{
		previousOwner->mOnPlayerCustomizationDataChanged.RemoveDynamic(this, &AQPPortableMiner::OnPlayerCustomizationDataChanged);
	}
	if (IsValid(mOwningPlayerState.Get()))
	{
		mOwningPlayerState->mOnPlayerCustomizationDataChanged.AddUniqueDynamic(
			this, &AQPPortableMiner::OnPlayerCustomizationDataChanged);
	}
	UpdateCustomizationData();
}

void AQPPortableMiner::UpdateCustomizationData()
{
	if (!IsValid(mOwningPlayerState.Get()))
	{
		const AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(GetWorld());
		const FFactoryCustomizationColorSlot slot =
			buildings ? buildings->GetColorSlot_Data(0) : FFactoryCustomizationColorSlot();
		QPPlayerLook::SetColors(
			*this, buildings ? slot.PrimaryColor : FLinearColor::Black, buildings ? slot.SecondaryColor : FLinearColor::Black);
		return;
	}
	const FPlayerCustomizationData& look = mOwningPlayerState->GetPlayerCustomizationData();
	QPPlayerLook::SetColors(*this, look.PrimaryColor, look.SecondaryColor);
	TArray<FName> meshNames;
	const TArray<UMaterialInterface*> skin =
		QPPlayerLook::FindSkin(look.EquipmentCustomizationDesc, GetClass(), false, meshNames);
	ForEachComponent<UMeshComponent>(false,
		[&](UMeshComponent* mesh)
		{
			for (int32 slot = 0; meshNames.Contains(mesh->GetFName()) && slot < skin.Num(); ++slot)
			{
				mesh->SetMaterial(slot, skin[slot]);
			}
		});
}

void AQPPortableMiner::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&)
{
	checkf(byCharacter, TEXT("byCharacter"));
	const AQPPlayerController* const player =
		mInteractWidgetClass && byCharacter->IsLocallyControlled() ? byCharacter->GetQPPlayerController() : nullptr;
	if (AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr)
	{
		hud->OpenInteractUI(mInteractWidgetClass, this);
	}
}

FText AQPPortableMiner::GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState&) const
{
	return FText::Format(
		FText::FromStringTable(TEXT("Buildables_UI"), TEXT("Equipment/PortableMiner/LookAtDescription/Open/Pattern")),
		byCharacter->GetUseKeyName());
}
