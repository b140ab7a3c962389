#include "Equipment/QPHookshot.h"

#include "AkComponent.h"
#include "Character/QPCharacterPlayer.h"

AQPHookshot::AQPHookshot()
{
	mEquipmentSlot = EEquipmentSlot::ES_ARMS;
	mDefaultEquipmentActions = EDefaultEquipmentAction::PrimaryFire | EDefaultEquipmentAction::SecondaryFire;
	SetRootComponent(CreateDefaultSubobject<USceneComponent>(TEXT("Scene")));
	mHookshotAudio = CreateDefaultSubobject<UAkComponent>(TEXT("HookshotAudio"));
	mHookshotAudio->SetupAttachment(GetRootComponent());
}

void AQPHookshot::BeginPlay()
{
	Super::BeginPlay();
	mAudioSourceDistance = mHookshotAudio->GetRelativeLocation().Size();
}

void AQPHookshot::Equip(AQPCharacterPlayer* character)
{
	Super::Equip(character);
	if (HasAuthority())
	{
		character->LandedDelegate.AddUniqueDynamic(this, &AQPHookshot::OnOwnerLanded);
	}
}

void AQPHookshot::UnEquip()
{
	DisableEquipment();
	if (AQPCharacterPlayer* const character = GetPlayerCharacter())
	{
		character->LandedDelegate.RemoveDynamic(this, &AQPHookshot::OnOwnerLanded);
	}
	Super::UnEquip();
}

void AQPHookshot::DisableEquipment()
{
	WireDetach();
	OnReleased();
}

void AQPHookshot::Tick(float dt)
{
	Super::Tick(dt);
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	if (character && mHookshotAudio->GetAttachParent() != GetRootComponent())
	{
		mHookshotAudio->SetWorldLocation(
			character->GetActorLocation() + character->GetVelocity().GetSafeNormal() * mAudioSourceDistance);
	}
}

void AQPHookshot::HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent)
{
	Super::HandleDefaultEquipmentActionEvent(action, actionEvent);
	if (IsLocalInstigator() && actionEvent == EDefaultEquipmentActionEvent::Pressed)
	{
		action == EDefaultEquipmentAction::PrimaryFire ? OnPrimaryFirePressed() : OnSecondaryFirePressed();
	}
}

bool AQPHookshot::ShouldHold(bool wasHolding)
{
	if (mIsThrowDue && !wasHolding)
	{
		mIsThrowDue = false;
		mWantsHook = CanAffordUse();
		if (!mWantsHook)
		{
			DidNotAffordUse();
		}
	}
	return mWantsHook && !mIsThrowDue;
}

void AQPHookshot::OnThrown(bool holds, const FHitResult& hit)
{
	mHasHook = mWantsHook = holds;
	OnFire(holds, hit);
}

void AQPHookshot::OnReleased()
{
	if (Exchange(mHasHook, false))
	{
		mWantsHook = false;
		OnWireDetach();
	}
}

void AQPHookshot::MoveAudioSourceInFrontOfPlayer()
{
	if (const AQPCharacterPlayer* const character = GetInstigatorCharacter())
	{
		mHookshotAudio->AttachToComponent(character->GetRootComponent(), FAttachmentTransformRules::SnapToTargetIncludingScale);
	}
}

void AQPHookshot::RestoreAudioSourceToOriginalLocation()
{
	mHookshotAudio->AttachToComponent(GetRootComponent(), FAttachmentTransformRules::SnapToTargetIncludingScale);
}
