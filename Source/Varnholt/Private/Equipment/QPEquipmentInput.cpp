#include "Character/QPCharacterPlayer.h"
#include "Engine/GameInstance.h"
#include "Equipment/QPEquipment.h"
#include "Framework/QPGameplayTags.h"
#include "InputActionValue.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPPopupWidget.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"
#include "VarnholtLog.h"

// The input context is enabled while the equipment is in use, its wearer is not a ragdoll, and no open window disables it.

void AQPEquipment::SetMappingContextApplied(bool applied)
{
	AQPCharacterPlayer* const character = GetInstigatorCharacter();
	// In a cut scene, no player controls the character. Its equipment must not change the watching player's input.
	const bool isInScene = character && character->IsCinematicControlled();
	if (isInScene || Exchange(mIsMappingContextApplied, applied) == applied || !character)
	{
		return;
	}
	if (mNeedsDefaultEquipmentMappingContext)
	{
		// Keeps the shared context enabled while other equipment in use needs it.
		const bool areNeeded = character->GetActiveEquipments().ContainsByPredicate(
			[](const AQPEquipment* equipment) {
				return IsValid(equipment) && equipment->mNeedsDefaultEquipmentMappingContext &&
					   equipment->mIsMappingContextApplied;
			});
		character->SetMappingContextEnabled(EPlayerMappingContextCategory::EquipmentActions, applied || areNeeded);
	}
	if (mMappingContext)
	{
		character->SetMappingContextBound(mMappingContext, applied, GetMappingContextPriority());
	}
}

void AQPEquipment::UpdateMappingContext()
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	if (character && IsLocalInstigator())
	{
		SetMappingContextApplied(!IsDisabledByWindow() && !character->IsRagdolled());
	}
}

void AQPEquipment::OnCharacterRagdollStateChanged(bool)
{
	UpdateMappingContext();
}

bool AQPEquipment::IsDisabledBy(const UQPInteractWidget& widget) const
{
	return widget.mDisablePlayerActions;
}

bool AQPEquipment::IsDisabledByWindow() const
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	return character && character->HasOpenWidget([this](const UQPInteractWidget& open) { return IsDisabledBy(open); });
}

void AQPEquipment::OnInteractWidgetAddedOrRemoved(UQPInteractWidget*, bool)
{
	UpdateMappingContext();
}

void AQPEquipment::AddEquipmentActionBindings()
{
	const UGameInstance* const game = GetGameInstance();
	APlayerController* const player = game ? game->GetFirstLocalPlayerController(GetWorld()) : nullptr;
	if (!player)
	{
		UE_LOG(LogGame, Warning, TEXT("%d [%s] Trying to add equipment bindings to a nullptr PlayerController"),
			int32(GetNetMode()), *GetFullName());
		return;
	}
	EnableInput(player);
	if (UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(InputComponent.Get()))
	{
		for (const ETriggerEvent event : {ETriggerEvent::Triggered, ETriggerEvent::Canceled, ETriggerEvent::Completed})
		{
			input->BindActionByTag(
				FQPGameplayTags::Input.PlayerActions.PrimaryFire, event, this, &AQPEquipment::Input_DefaultPrimaryFire);
			input->BindActionByTag(
				FQPGameplayTags::Input.PlayerActions.SecondaryFire, event, this, &AQPEquipment::Input_DefaultSecondaryFire);
		}
	}
}

void AQPEquipment::ClearEquipmentActionBindings()
{
	if (InputComponent)
	{
		DisableInput(GetGameInstance()->GetFirstLocalPlayerController(GetWorld()));
		InputComponent->ClearBindingsForObject(this);
		InputComponent->DestroyComponent();
		InputComponent = nullptr;
	}
}

static EDefaultEquipmentActionEvent ToActionEvent(const FInputActionValue& value)
{
	return value.IsNonZero() ? EDefaultEquipmentActionEvent::Pressed : EDefaultEquipmentActionEvent::Released;
}

void AQPEquipment::Input_DefaultPrimaryFire(const FInputActionValue& actionValue)
{
	const AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(GetOwner());
	// Key releases are always passed on. Otherwise, the key would stay pressed for players who fall over while holding it.
	const bool isAllowed = !actionValue.IsNonZero() || (character && character->CanInteractWithEnvironment());
	if (isAllowed && EnumHasAnyFlags(mDefaultEquipmentActions, EDefaultEquipmentAction::PrimaryFire))
	{
		TriggerDefaultEquipmentActionEvent(EDefaultEquipmentAction::PrimaryFire, ToActionEvent(actionValue));
	}
}

void AQPEquipment::Input_DefaultSecondaryFire(const FInputActionValue& actionValue)
{
	if (EnumHasAnyFlags(mDefaultEquipmentActions, EDefaultEquipmentAction::SecondaryFire))
	{
		TriggerDefaultEquipmentActionEvent(EDefaultEquipmentAction::SecondaryFire, ToActionEvent(actionValue));
	}
}

void AQPEquipment::TriggerDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent)
{
	if (action == EDefaultEquipmentAction::None)
	{
		return;
	}
	if (!HasAuthority())
	{
		Server_TriggerDefaultEquipmentActionEvent(action, actionEvent);
	}
	for (const EDefaultEquipmentAction one : {EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentAction::SecondaryFire})
	{
		if (EnumHasAnyFlags(action, one))
		{
			HandleDefaultEquipmentActionEvent(one, actionEvent);
			DoHandleDefaultEquipmentActionEvent(one, actionEvent);
		}
	}
}

// Players may release a key after they have died. Without EvenDead, the server would log this as a refused call.
QP_SERVER_CALL(AQPEquipment, Server_TriggerDefaultEquipmentActionEvent).EvenDead();
void AQPEquipment::Server_TriggerDefaultEquipmentActionEvent_Implementation(
	EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent)
{
	// Ignores actions that the equipment does not have, because a client may send any value.
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	if (IsEquipped() && character && character->IsAliveAndWell())
	{
		TriggerDefaultEquipmentActionEvent(action & mDefaultEquipmentActions, actionEvent);
	}
}
