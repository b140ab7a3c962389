// Cheats for the player's character, and for taking over other characters

#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Cheats/QPCheatManager.h"
#include "Components/CapsuleComponent.h"
#include "Engine/DamageEvents.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Equipment/QPDamageType.h"
#include "Equipment/QPHealthComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "VarnholtLog.h"
#include "Vehicles/QPDriveablePawn.h"

/** True while the cheat PlayerAllFly is on. Shared by all worlds of the process. */
static bool GCheatPlayerAllFly = false;

static UQPHealthComponent* FindHealth(const APlayerController* player)
{
	const AQPCharacterBase* const body = player->GetPawn<AQPCharacterBase>();
	return body ? body->GetHealthComponent() : nullptr;
}

// Health

void UQPCheatManager::Server_GodMode_Implementation(bool enabled)
{
	if (APawn* const pawn = GetOuterAPlayerController()->GetPawn())
	{
		pawn->SetCanBeDamaged(!enabled);
		mHardenedPawns.Add(pawn);
	}
}

bool UQPCheatManager::GodMode_Get() const
{
	const APawn* const pawn = GetOuterAPlayerController()->GetPawn();
	return pawn && !pawn->CanBeDamaged();
}

void UQPCheatManager::Server_Heal_Implementation()
{
	if (UQPHealthComponent* const health = FindHealth(GetOuterAPlayerController()))
	{
		health->Heal(health->GetMaxHealth(), true);
	}
}

void UQPCheatManager::Server_Die_Implementation()
{
	if (const AQPCharacterPlayer* const body = GetBody())
	{
		body->GetHealthComponent()->Kill();
	}
}

void UQPCheatManager::Server_DamageSelf_Implementation(float damage)
{
	APawn* const pawn = GetOuterAPlayerController()->GetPawn();
	if (pawn && FMath::IsFinite(damage))
	{
		pawn->TakeDamage(damage, FDamageEvent(UQPDamageType::StaticClass()), GetOuterAPlayerController(), pawn);
	}
}

void UQPCheatManager::Server_RagdollSelf_Implementation()
{
	if (AQPCharacterPlayer* const body = GetBody())
	{
		body->RagdollCharacter(true);
	}
}

void UQPCheatManager::Server_ReviveSelf_Implementation()
{
	AQPCharacterPlayer* const body = GetBody();
	if (body && !body->IsAliveAndWell())
	{
		body->RevivePlayerWithFullHealth();
	}
}

void UQPCheatManager::Server_SetMaxHealth_Implementation(float newMaxHealth)
{
	UQPHealthComponent* const health = FindHealth(GetOuterAPlayerController());
	if (health && FMath::IsFinite(newMaxHealth))
	{
		mHardenedPawns.Add(GetOuterAPlayerController()->GetPawn());
		health->SetMaxHealth(newMaxHealth);
		health->Heal(newMaxHealth, true);
	}
}

void UQPCheatManager::DestroyPawn()
{
	const APlayerController* const player = GetOuterAPlayerController();
	AQPCharacterBase* const body = player ? player->GetPawn<AQPCharacterBase>() : nullptr;
	if (!player)
	{
		UE_LOG(LogCheatManager, Log, TEXT("Failed to destroy pawn as you have no PlayerController as outer"));
	}
	else if (!body)
	{
		UE_LOG(LogCheatManager, Log, TEXT("Failed to destroy pawn as you have no character controlled"));
	}
	else
	{
		body->Destroy();
	}
}

// Flying

void UQPCheatManager::PlayerFly(bool flyModeEnabled)
{
	if (AQPCharacterPlayer* const body = GetBody())
	{
		flyModeEnabled ? body->ClientCheatFly() : body->ClientCheatWalk();
	}
}

bool UQPCheatManager::PlayerFly_Get() const
{
	const AQPCharacterPlayer* const body = GetBody();
	return body && body->GetCharacterMovement()->IsFlying();
}

void UQPCheatManager::Server_PlayerAllFly_Implementation(bool flyModeEnabled)
{
	GCheatPlayerAllFly = flyModeEnabled;
	mLetsAllFly = flyModeEnabled;
	for (const AQPPlayerController* const player : TActorRange<AQPPlayerController>(GetWorld()))
	{
		AQPCharacterPlayer* const body = player->GetPawn<AQPCharacterPlayer>();
		if (!body)
		{
			continue;
		}
		flyModeEnabled ? body->ClientCheatFly() : body->ClientCheatWalk();
		if (!player->IsLocalController())
		{
			// Also changes the mode on the server, because ClientCheatFly and ClientCheatWalk run on the player's computer.
			flyModeEnabled ? body->ClientCheatFly_Implementation() : body->ClientCheatWalk_Implementation();
		}
	}
}

bool UQPCheatManager::PlayerAllFly_Get() const
{
	return GCheatPlayerAllFly;
}

// Taking over characters

void UQPCheatManager::Server_PossessCharacterAtIndex_Implementation(int32 characterIndex)
{
	TArray<AQPCharacterPlayer*> bodies;
	for (AQPCharacterPlayer* const body : TActorRange<AQPCharacterPlayer>(GetWorld()))
	{
		bodies.Add(body);
	}
	if (bodies.IsValidIndex(characterIndex))
	{
		// A character that drives a vehicle is controlled through the vehicle. So the player takes over the vehicle.
		AQPCharacterPlayer* const body = bodies[characterIndex];
		APawn* const pawn = body->IsDrivingVehicle() ? static_cast<APawn*>(body->GetDrivenVehicle()) : body;
		AQPPlayerController* const lender = Cast<AQPPlayerController>(pawn->GetController());
		if (lender && lender != GetOuterAPlayerController())
		{
			mLenders.AddUnique(lender);
		}
		mHasLeftOwnBody = true;
		GetOuterAPlayerController()->Possess(pawn);
		ReturnBodies();
	}
}

void UQPCheatManager::Server_StopPossessingCharacter_Implementation()
{
	mHasLeftOwnBody = true;
	GetOuterAPlayerController()->UnPossess();
	ReturnBodies();
}

void UQPCheatManager::ReturnBodies()
{
	const AQPCharacterPlayer* const taken = AQPCharacterPlayer::FindBody(GetOuterAPlayerController()->GetPawn());
	for (int32 index = mLenders.Num() - 1; index >= 0; --index)
	{
		AQPPlayerController* const lender = mLenders[index].Get();
		const AQPPlayerState* const state = lender ? lender->GetPlayerState<AQPPlayerState>() : nullptr;
		if (state && taken && state->GetOwnedPawn() == taken)
		{
			continue;
		}
		mLenders.RemoveAt(index);
		if (state && !lender->GetPawn())
		{
			// Gives `lender` back the character that a cheat had taken. If the character is dead, `lender` gets a new one.
			lender->StartRespawn();
		}
	}
}

void UQPCheatManager::Server_BringAllUnpossessedPawnsHere_Implementation()
{
	const AQPCharacterPlayer* const body = GetBody();
	if (!body)
	{
		return;
	}
	const double height = 2. * body->GetCapsuleComponent()->GetScaledCapsuleHalfHeight();
	FVector place = body->GetActorLocation();
	for (AQPCharacterPlayer* const other : TActorRange<AQPCharacterPlayer>(GetWorld()))
	{
		if (!other->IsPossessed())
		{
			if (other->IsDrivingVehicle())
			{
				// Takes the character out of the vehicle, because its player has left the game while driving.
				other->GetDrivenVehicle()->DriverLeave();
			}
			place.Z += height;
			other->SetActorLocation(place);
		}
	}
}

// Undoing cheats

/** Restores the values that a pawn has without cheats. */
static void Soften(APawn& pawn)
{
	const APawn* const usual = pawn.GetClass()->GetDefaultObject<APawn>();
	pawn.SetCanBeDamaged(usual->CanBeDamaged());
	if (const AQPCharacterBase* const body = Cast<AQPCharacterBase>(&pawn))
	{
		body->GetHealthComponent()->SetMaxHealth(CastChecked<AQPCharacterBase>(usual)->GetHealthComponent()->GetMaxHealth());
	}
}

static void EndCheatFlight(APawn* pawn)
{
	if (AQPCharacterPlayer* const body = AQPCharacterPlayer::FindBody(pawn))
	{
		body->UpdateFlyingIsToggleable();
	}
}

void UQPCheatManager::TakeBack()
{
	AQPPlayerController* const player = GetPlayer();
	const AQPPlayerState* const state = player ? player->GetPlayerState<AQPPlayerState>() : nullptr;
	if (!state)
	{
		return;
	}
	// Also resets the player's own character, because a save may contain changes from cheats of an earlier session.
	mHardenedPawns.Add(state->GetOwnedPawn());
	for (const TWeakObjectPtr<APawn>& pawn : mHardenedPawns)
	{
		if (pawn.IsValid())
		{
			Soften(*pawn);
		}
	}
	mHardenedPawns.Empty();

	for (const AQPPlayerController* const other : TActorRange<AQPPlayerController>(GetWorld()))
	{
		if (mLetsAllFly || other == player)
		{
			EndCheatFlight(other->GetPawn());
		}
	}
	if (!state->GetPlayerRules().FlightMode)
	{
		// The player may have taken over another character, and left their own character flying.
		EndCheatFlight(state->GetOwnedPawn());
	}
	if (Exchange(mLetsAllFly, false))
	{
		GCheatPlayerAllFly = false;
	}

	const bool isElsewhere = AQPCharacterPlayer::FindBody(player->GetPawn()) != state->GetOwnedPawn();
	if (Exchange(mHasLeftOwnBody, false) && isElsewhere && !player->IsActorBeingDestroyed())
	{
		player->UnPossess();
		player->StartRespawn();
	}
	ReturnBodies();
}

void UQPCheatManager::Server_PromoteToServerAdmin_Implementation(bool)
{
	GetOuterAPlayerController()->ClientMessage(TEXT("Not available in Shipping builds"), NAME_None, 0.f);
}
