#include "Equipment/QPEquipment.h"

#include "Animation/AnimInstance.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "Equipment/QPEquipmentChild.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPEquipmentDescriptor.h"
#include "Net/Replication.h"
#include "Player/QPPlayerState.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<bool> AlwaysShowStinger(TEXT("QPEquipment.AlwaysShowStinger"), false,
	TEXT("If 1, the stinger montage of equipment plays each time it is taken out, not only the first time."));

AQPEquipment::AQPEquipment()
{
	bReplicates = true;
	// Replicates the equipment to all clients that receive its owner, regardless of the equipment's own location.
	bNetUseOwnerRelevancy = true;
	PrimaryActorTick.bCanEverTick = true;
	SetHidden(true);
}

void AQPEquipment::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	// Each computer sets the instigator itself in Equip.
	DISABLE_REPLICATED_PROPERTY(AActor, Instigator);
	DOREPLIFETIME(AQPEquipment, mChildEquipment);
}

void AQPEquipment::BeginPlay()
{
	Super::BeginPlay();
	if (!GetInstigator())
	{
		SetEquipmentVisibility(false);
	}
	ForEachComponent<USkeletalMeshComponent>(false, [](USkeletalMeshComponent* mesh)
		{ mesh->VisibilityBasedAnimTickOption = EVisibilityBasedAnimTickOption::OnlyTickPoseWhenRendered; });
	SetEquipmentTicks(IsEquipped());
}

void AQPEquipment::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	if (IsValid(mChildEquipment.Get()))
	{
		mChildEquipment->Destroy();
	}
	if (IsValid(mPlayerCharacter.Get()))
	{
		SetInstigator(mPlayerCharacter);
		UnEquip();
	}
}

bool AQPEquipment::ShouldSave_Implementation() const
{
	const AActor* const owner = GetOwner();
	return IsValid(owner) && (!owner->Implements<UQPSaveInterface>() || IQPSaveInterface::Execute_ShouldSave(owner));
}

EEquipmentSlot AQPEquipment::GetEquipmentSlot(TSubclassOf<AQPEquipment> inClass)
{
	if (!inClass)
	{
		UE_LOG(LogGame, Warning, TEXT("QPEquipment::GetEquipmentSlot: class was nullpeter."));
		return EEquipmentSlot::ES_NONE;
	}
	return inClass.GetDefaultObject()->mEquipmentSlot;
}

AQPCharacterPlayer* AQPEquipment::GetInstigatorCharacter() const
{
	return GetInstigator<AQPCharacterPlayer>();
}

ECameraMode AQPEquipment::GetInstigatorCameraMode() const
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	return character ? character->GetCameraMode() : ECameraMode::ECM_None;
}

bool AQPEquipment::IsLocalInstigator() const
{
	const AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(GetOwner());
	return character && character->IsLocallyControlled();
}

void AQPEquipment::OnEquipmentSpawned(AQPCharacterPlayer* character)
{
	SetOwner(character);
	SpawnChildEquipment();
}

void AQPEquipment::Equip(AQPCharacterPlayer* character)
{
	check(IsValid(character));
	if (IsEquipped())
	{
		UE_LOG(LogGame, Warning, TEXT("Equip failed because we're already equipped"));
		UpdateMaterialsFromCameraMode();
		return;
	}
	SetEquipmentTicks(true);
	SetInstigator(character);
	mPlayerCharacter = character;
	ApplyPlayerCustomizationData(character->GetCachedPlayerCustomizationData());
	if (m1PAnimClass && character->IsFirstPerson())
	{
		character->GetMesh1P()->SetAnimInstanceClass(m1PAnimClass);
	}
	if (AQPPlayerState* const playerState = character->GetControllingPlayerState())
	{
		mFirstTimeEquipped = playerState->GetAndSetFirstTimeEquipped(this) || AlwaysShowStinger.GetValueOnGameThread();
	}
	AttachToPlayer();
	if (mChildEquipment)
	{
		mChildEquipment->Equip(character, this);
	}
	SetEquipmentVisibility(character->ShouldShowEquipment(this));

	if (IsLocalInstigator())
	{
		UpdateMappingContext();
		if (!character->IsCinematicControlled())
		{
			AddEquipmentActionBindings();
		}
		character->UpdateHUDCrosshair();
		UQPBlueprintFunctionLibrary::OccludeOutlineByActor(this, true);
	}
	if (UQPHealthComponent* const health = character->GetHealthComponent())
	{
		for (FDamageModifier modifier : mReceivedDamageModifiers)
		{
			modifier.AppliedBy = this;
			health->AddDamageModifier(modifier);
		}
	}
	character->mOnRagdollStateChanged.AddUniqueDynamic(this, &AQPEquipment::OnCharacterRagdollStateChanged);
	PlayWeightedEquipmentMontage(
		mHasStingerMontage && ShouldShowStinger() ? mStingerMontage : mEquipMontage, mPickedEquipMontage);
	WasEquipped();
}

void AQPEquipment::UnEquip()
{
	if (!IsEquipped())
	{
		UE_LOG(LogFactory, Warning, TEXT("Put down failed because we where never equipped."));
		SetEquipmentVisibility(false);
		return;
	}
	StopCurrentEquipmentMontage(true);
	PlayUnEquipMontage();
	if (m1PAnimClass && mPlayerCharacter->IsFirstPerson())
	{
		mPlayerCharacter->GetMesh1P()->SetAnimInstanceClass(mPlayerCharacter->GetAnimInstanceClass1P());
	}
	DetachFromActor(FDetachmentTransformRules::KeepWorldTransform);
	SetActorScale3D(FVector::OneVector);
	if (mChildEquipment)
	{
		mChildEquipment->UnEquip();
	}
	if (IsLocalInstigator())
	{
		SetMappingContextApplied(false);
		ClearEquipmentActionBindings();
		mPlayerCharacter->UpdateHUDCrosshair();
		UQPBlueprintFunctionLibrary::OccludeOutlineByActor(this, false);
	}
	if (UQPHealthComponent* const health = mPlayerCharacter->GetHealthComponent())
	{
		health->RemoveDamageModifiersAppliedFromObject(this);
	}
	mPlayerCharacter->mOnRagdollStateChanged.RemoveDynamic(this, &AQPEquipment::OnCharacterRagdollStateChanged);
	WasUnEquipped();
	SetInstigator(nullptr);
	mPlayerCharacter = nullptr;
	SetEquipmentTicks(false);
	SetEquipmentVisibility(false);
}

void AQPEquipment::SetEquipmentTicks(bool enable)
{
	if (IsActorTickEnabled() == enable)
	{
		return;
	}
	SetActorTickEnabled(enable);
	ForEachComponent<UActorComponent>(false, [enable](UActorComponent* component) { component->SetActive(enable, enable); });
}

void AQPEquipment::SpawnChildEquipment()
{
	if (!mChildEquipmentClass || mChildEquipment)
	{
		return;
	}
	FActorSpawnParameters parameters;
	parameters.Owner = this;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	mChildEquipment = GetWorld()->SpawnActor<AQPEquipmentChild>(mChildEquipmentClass.Get(), parameters);
	check(mChildEquipment);
}

void AQPEquipment::OnChildEquipmentReplicated()
{
	if (mChildEquipment && IsEquipped())
	{
		mChildEquipment->Equip(Cast<AQPCharacterPlayer>(GetOwner()), this);
	}
}

/** Returns the inventory that pays for the use of the equipment. Null if the use is free. */
static UQPInventoryComponent* FindPayingInventory(const AQPEquipment& equipment)
{
	const AQPGameState* const gameState = AQPGameState::Find(equipment.GetWorld());
	const AQPCharacterPlayer* const character = equipment.GetInstigatorCharacter();
	return character && !(gameState && gameState->GetCheatNoCost()) ? character->GetInventory() : nullptr;
}

bool AQPEquipment::CanAffordUse() const
{
	const UQPInventoryComponent* const inventory = FindPayingInventory(*this);
	const auto isMissing = [inventory](const FItemAmount& cost)
	{ return cost.Amount > 0 && !inventory->HasItems(cost.ItemClass, cost.Amount); };
	return !inventory || !mCostToUse.ContainsByPredicate(isMissing);
}

void AQPEquipment::ChargeForUse()
{
	if (HasAuthority())
	{
		ChargeForUse_Internal();
	}
	else
	{
		Server_ChargeForUse();
	}
}

void AQPEquipment::ChargeForUse_Internal()
{
	if (UQPInventoryComponent* const inventory = FindPayingInventory(*this))
	{
		for (const FItemAmount& cost : mCostToUse)
		{
			inventory->Remove(cost.ItemClass, cost.Amount);
		}
	}
}

bool AQPEquipment::Server_ChargeForUse_Validate()
{
	return true;
}

void AQPEquipment::Server_ChargeForUse_Implementation()
{
	ChargeForUse_Internal();
}

void AQPEquipment::DidNotAffordUse_Implementation()
{
	UE_LOG(LogGame, Log, TEXT("Could not afford to use %s"), *GetFullName());
}

void AQPEquipment::SetSelectedConsumableType(TSubclassOf<UQPItemDescriptor>)
{
	checkf(false, TEXT("SetSelectedConsumableType not implemented for Equipment '%s'"), *GetName());
}

void AQPEquipment::FlushItemState()
{
	const AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(GetOwner());
	UQPInventoryComponentEquipment* const slot =
		HasAuthority() && character ? character->GetEquipmentSlot(mEquipmentSlot) : nullptr;
	const int32 index = slot ? slot->FindSlotForSlottedInEquipment(this) : INDEX_NONE;
	if (index == INDEX_NONE)
	{
		return;
	}
	const FInventoryStack stack = slot->GetStackFromIndex(index);
	const TSubclassOf<AQPEquipment> equipment = UQPEquipmentDescriptor::GetEquipmentClass(stack.Item.ItemClass.Get());
	if (stack.HasItems() && equipment && IsA(equipment.Get()))
	{
		slot->SetStateOnIndex(index, SaveToItemState());
	}
}
