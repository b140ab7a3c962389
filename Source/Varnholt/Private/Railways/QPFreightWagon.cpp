#include "Railways/QPFreightWagon.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/DamageEvents.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "GameFramework/DamageType.h"
#include "Interface/QPHUD.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Railways/QPRailroadVehicleMovementComponent.h"
#include "Railways/QPTrain.h"
#include "Resources/QPResourceSettings.h"
#include "VarnholtLog.h"

const FName AQPFreightWagon::CargoMeshComponentName = TEXT("CargoMesh");

AQPFreightWagon::AQPFreightWagon()
{
	mVehicleMovement = CreateDefaultSubobject<UQPRailroadVehicleMovementComponent>(TEXT("MovementComp"));
	mVehicleMovement->SetUpdatedComponent(mMesh);
	mStorageInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("StorageInventory"));
}

void AQPFreightWagon::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPFreightWagon, mCargoMeshComponentDerailedTransform, COND_InitialOnly);
}

void AQPFreightWagon::BeginPlay()
{
	Super::BeginPlay();
	mStorageInventory->OnItemAddedDelegate.AddUniqueDynamic(this, &AQPFreightWagon::OnItemAddedToFreight);
	mStorageInventory->OnItemRemovedDelegate.AddUniqueDynamic(this, &AQPFreightWagon::OnItemRemovedFromFreight);
	ForEachComponent<UStaticMeshComponent>(false,
		[this](UStaticMeshComponent* part)
		{
			if (part->GetFName() == CargoMeshComponentName)
			{
				mCargoMeshComponent = part;
			}
		});
	mCachedFluidStackSize = UQPResourceSettings::Get()->GetStackSizeFromEnum(mFluidStackSizeDefault);
	if (HasAuthority())
	{
		mStorageInventory->SetDefaultSize(mInventorySize);
	}
	UpdateFreightCargoType(EFreightCargoType::FCT_NONE);
	SetCargoMeshVisibility(!mStorageInventory->IsEmpty());
	UpdateFreightPayloadMass();
	if (mIsDerailed && mCargoMeshComponent)
	{
		mCargoMeshComponent->SetWorldTransform(mCargoMeshComponentDerailedTransform);
	}
}

void AQPFreightWagon::Tick(float dt)
{
	Super::Tick(dt);
	if (!mIsDerailed || !mCargoMeshComponent)
	{
		return;
	}
	constexpr double FarthestFall = 200000;
	mCargoMeshComponentDerailedTransform = mCargoMeshComponent->GetComponentTransform();
	if (mCargoMeshComponent->IsSimulatingPhysics() &&
		FVector::DistSquared(mCargoMeshComponent->GetComponentLocation(), GetActorLocation()) > FMath::Square(FarthestFall))
	{
		FreezeDerailPhysics();
	}
}

// Cargo

void AQPFreightWagon::UpdateFreightCargoType(EFreightCargoType type)
{
	mTransitoryCargoType = EFreightCargoType::FCT_NONE;
	const int32 fullest = mStorageInventory->GetFullestStackIndex();
	if (fullest != INDEX_NONE)
	{
		const EResourceForm form = UQPItemDescriptor::GetForm(mStorageInventory->GetStackFromIndex(fullest).Item.GetItemClass());
		mFreightCargoType = IsFluid(form) ? EFreightCargoType::FCT_Liquid : EFreightCargoType::FCT_Standard;
	}
	else
	{
		mFreightCargoType = type;
	}
	if (!HasAuthority())
	{
		return;
	}
	// An empty wagon has slots for goods, because players may fill it by hand.
	const bool isTank = mFreightCargoType == EFreightCargoType::FCT_Liquid;
	const int32 size = isTank ? 1 : mInventorySize;
	if (mStorageInventory->GetSizeLinear() != size)
	{
		mStorageInventory->RemoveArbitrarySlotSize(0);
		mStorageInventory->Resize(size);
	}
	if (isTank)
	{
		mStorageInventory->AddArbitrarySlotSize(0, GetScaledFluidStackSize());
	}
}

float AQPFreightWagon::GetInventoryFilledPercentage() const
{
	if (mFreightCargoType == EFreightCargoType::FCT_Liquid)
	{
		FInventoryStack stack;
		const bool isThere = mStorageInventory->GetStackFromIndex(0, stack) && GetScaledFluidStackSize() > 0;
		return isThere ? float(stack.NumItems) / float(GetScaledFluidStackSize()) : 0.f;
	}
	float filled = 0;
	for (int32 index = 0; index < mStorageInventory->GetSizeLinear(); ++index)
	{
		const FInventoryStack& stack = mStorageInventory->GetStackFromIndex(index);
		const int32 most = stack.HasItems() ? UQPItemDescriptor::GetStackSize(stack.Item.GetItemClass()) : 0;
		filled += most > 0 ? float(stack.NumItems) / float(most) : 0.f;
	}
	return filled > 0 ? filled / float(mStorageInventory->GetSizeLinear()) : 0.f;
}

void AQPFreightWagon::UpdateFreightPayloadMass()
{
	// Mass of the container, as a share of the maximum payload. An empty wagon has no container.
	constexpr float ContainerShare = 0.2f;
	const float filled = GetInventoryFilledPercentage();
	const float payload =
		mVehicleMovement->GetMaxPayloadMass() * (filled * (1 - ContainerShare) + (filled > 1e-8f ? ContainerShare : 0.f));
	mVehicleMovement->SetPayloadMass(payload);
	if (mCargoMeshComponent)
	{
		mCargoMeshComponent->SetMassOverrideInKg(NAME_None, payload, true);
	}
	UE_LOG(LogRailroad, Log,
		TEXT("UpdateFreightPayloadMass, payload updated for '%s', it is %.1f %% filled, new payload is %.1f t."), *GetName(),
		filled * 100, payload * 0.001f);
	if (mTrain)
	{
		mTrain->RecalculateConsistPayloadData();
	}
}

void AQPFreightWagon::OnItemAddedToFreight(
	TSubclassOf<UQPItemDescriptor> itemClass, int32 numAdded, UQPInventoryComponent* sourceInventory)
{
	UpdateFreightCargoType(EFreightCargoType::FCT_NONE);
	UpdateFreightPayloadMass();
	SetCargoMeshVisibility(true);
}

void AQPFreightWagon::OnItemRemovedFromFreight(
	TSubclassOf<UQPItemDescriptor> itemClass, int32 numRemoved, UQPInventoryComponent* targetInventory)
{
	if (mStorageInventory->IsEmpty())
	{
		UpdateFreightCargoType(EFreightCargoType::FCT_NONE);
		SetCargoMeshVisibility(false);
	}
	UpdateFreightPayloadMass();
}

UStaticMesh* AQPFreightWagon::GetCargoStaticMesh() const
{
	const EFreightCargoType type = mFreightCargoType == EFreightCargoType::FCT_NONE ? mTransitoryCargoType : mFreightCargoType;
	return (type == EFreightCargoType::FCT_Liquid ? mContainerMeshLiquid : mContainerMeshStandard).LoadSynchronous();
}

void AQPFreightWagon::SetCargoMeshVisibility(bool isVisible)
{
	if (!mCargoMeshComponent)
	{
		return;
	}
	if (!isVisible)
	{
		if (mCargoMeshComponent->IsRegistered())
		{
			mCargoMeshComponent->UnregisterComponent();
		}
		return;
	}
	UStaticMesh* const mesh = GetCargoStaticMesh();
	if (!mesh)
	{
		UE_LOG(LogGame, Warning, TEXT("SetCargoMeshVisibility: Failed to find or load cargo mesh for '%s'"), *GetName());
		return;
	}
	mCargoMeshComponent->SetStaticMesh(mesh);
	for (int32 index = 0; index < mCargoMeshComponent->GetNumMaterials(); ++index)
	{
		mCargoMeshComponent->SetMaterial(index, nullptr);
	}
	if (!mCargoMeshComponent->IsRegistered())
	{
		mCargoMeshComponent->RegisterComponent();
	}
	// Applies the colors of the wagon to the container.
	ApplyCustomizationData_Native(GetCustomizationData_Native());
}

void AQPFreightWagon::KillOverlappedCharacters()
{
	const FVector halfSize(640, 160, 160);
	constexpr double Above = 500;
	constexpr double UpAtTheSide = 300;
	constexpr float Damage = 100;
	constexpr double ThrowSpeed = 5000;
	if (!mCargoMeshComponent)
	{
		return;
	}
	const FTransform place = mCargoMeshComponent->GetComponentTransform();
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByChannel(overlaps, place.GetLocation() + place.GetUnitAxis(EAxis::Z) * Above, place.GetRotation(),
		ECC_Pawn, FCollisionShape::MakeBox(halfSize));
	TSet<AQPCharacterPlayer*> players;
	for (const FOverlapResult& overlap : overlaps)
	{
		if (AQPCharacterPlayer* const player = Cast<AQPCharacterPlayer>(overlap.GetActor()))
		{
			players.Add(player);
		}
	}
	for (AQPCharacterPlayer* const player : players)
	{
		const FVector way = place.GetLocation() - player->GetActorLocation();
		const FVector direction = FVector(way.X, way.Y, 1000).GetSafeNormal();
		player->TeleportTo(place.GetLocation() + place.GetUnitAxis(EAxis::Y) * halfSize.X + FVector(0, 0, UpAtTheSide),
			FRotator::ZeroRotator, false, true);
		FDamageEvent damage;
		damage.DamageTypeClass = mFreightDropDamageClass;
		player->TakeDamage(Damage, damage, player->GetController(), nullptr);
		if (player->IsRagdolled())
		{
			player->GetMesh3P()->SetPhysicsLinearVelocity(direction * ThrowSpeed, false, player->GetRagdollPhysicsBoneName());
		}
	}
}

bool AQPFreightWagon::IsUseable_Implementation() const
{
	return Super::IsUseable_Implementation() && !IsDocked();
}

void AQPFreightWagon::OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state)
{
	if (mIsDerailed)
	{
		Super::OnUse_Implementation(byCharacter, state);
		return;
	}
	const AQPPlayerController* const controller = byCharacter->GetQPPlayerController();
	AQPHUD* const hud = controller ? controller->GetHUD<AQPHUD>() : nullptr;
	if (hud)
	{
		hud->OpenInteractUI(mInteractWidgetClass, this);
	}
}

FText AQPFreightWagon::GetLookAtDecription_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) const
{
	return mIsDerailed ? Super::GetLookAtDecription_Implementation(byCharacter, state)
					   : FText::Format(FText::FromStringTable(
										   TEXT("Transportation_UI"), TEXT("Trains/FreightCar/LookAtDescription/Open/Pattern")),
							 byCharacter->GetUseKeyName());
}
