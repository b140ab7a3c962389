#include "Equipment/QPEquipment.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "VarnholtLog.h"

AQPEquipment::AQPEquipment()
{
	bReplicates = true;
	PrimaryActorTick.bCanEverTick = true;
	SetHidden(true);
}

void AQPEquipment::BeginPlay()
{
	Super::BeginPlay();
	if (!IsEquipped())
	{
		SetEquipmentVisibility(false);
		SetActorTickEnabled(false);
	}
}

void AQPEquipment::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	if (IsValid(mPlayerCharacter.Get()))
	{
		UnEquip();
	}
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

void AQPEquipment::Equip(AQPCharacterPlayer* character)
{
	check(IsValid(character));
	if (IsEquipped())
	{
		UE_LOG(LogGame, Warning, TEXT("Equip failed because we're already equipped"));
		return;
	}
	mPlayerCharacter = character;
	SetInstigator(character);
	SetActorTickEnabled(true);
	ApplyPlayerCustomizationData(character->GetCachedPlayerCustomizationData());
	AttachToPlayer();
	SetEquipmentVisibility(character->ShouldShowEquipment(this));
}

void AQPEquipment::UnEquip()
{
	if (!IsEquipped())
	{
		UE_LOG(LogFactory, Warning, TEXT("Put down failed because we where never equipped."));
	}
	else
	{
		DetachFromActor(FDetachmentTransformRules::KeepWorldTransform);
		SetInstigator(nullptr);
		mPlayerCharacter = nullptr;
		SetActorTickEnabled(false);
	}
	SetEquipmentVisibility(false);
}

void AQPEquipment::ApplyPlayerCustomizationData(const FPlayerCustomizationData& customizationData)
{
	const FLinearColor& first = customizationData.PrimaryColor;
	const FLinearColor& second = customizationData.SecondaryColor;
	ForEachComponent<UPrimitiveComponent>(false,
		[&](UPrimitiveComponent* component)
		{
			component->SetCustomPrimitiveDataVector3(0, FVector(first.R, first.G, first.B));
			component->SetCustomPrimitiveDataVector3(3, FVector(second.R, second.G, second.B));
		});
}

void AQPEquipment::AttachToPlayer()
{
	if (mPlayerCharacter)
	{
		AttachToComponent(mPlayerCharacter->GetMainMesh(), FAttachmentTransformRules::SnapToTargetIncludingScale, mAttachSocket);
	}
}
