#include "Character/QPCharacterPlayer.h"
#include "Components/PostProcessComponent.h"
#include "Engine/DamageEvents.h"
#include "Engine/NetConnection.h"
#include "Engine/World.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Equipment/QPDamageType.h"
#include "Equipment/QPEquipment.h"
#include "Equipment/QPHealthComponent.h"
#include "GameFramework/Controller.h"
#include "Inventory/QPInventoryTypes.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "PlayerKeys.h"
#include "PlayerPortals.h"
#include "Vehicles/QPVehicle.h"

/** Log for server hosts: events of their players. */
DEFINE_LOG_CATEGORY_STATIC(LogPlayers, Log, All);

float AQPCharacterPlayer::GetHealthPercentage() const
{
	return mHealthComponent->GetCurrentHealth() / mHealthComponent->GetMaxHealth();
}

bool AQPCharacterPlayer::ShouldTakeDamage(
	float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser) const
{
	const UQPDamageType* const type =
		Cast<UQPDamageType>(damageEvent.DamageTypeClass ? damageEvent.DamageTypeClass.GetDefaultObject() : nullptr);
	if (IsPlayingIntroSequence())
	{
		return false;
	}
	const bool isAlwaysVulnerable = type && type->mPlayerIsAlwaysVulnerable;
	const AQPVehicle* const vehicle = Cast<AQPVehicle>(GetDrivenVehicle());
	if (!isAlwaysVulnerable && IsDrivingVehicle() && !(vehicle && vehicle->IsHurtingDriver()))
	{
		return false;
	}
	const AQPPlayerState* const player = GetControllingPlayerState();
	const AQPPlayerController* const controller = GetQPPlayerController();
	if (!isAlwaysVulnerable &&
		((player && player->GetPlayerRules().GodMode) || (controller && controller->IsProtectedFromDamage())))
	{
		return false;
	}
	return Super::ShouldTakeDamage(amount, damageEvent, eventInstigator, damageCauser);
}

float AQPCharacterPlayer::AdjustDamage(
	AActor* damagedActor, float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser)
{
	if (IsInPortal())
	{
		return 0.f;
	}
	float left = Super::AdjustDamage(damagedActor, damage, damageType, instigatedBy, damageCauser);
	for (AQPEquipment* const equipment : mActiveEquipments)
	{
		if (IsValid(equipment))
		{
			left = equipment->AdjustDamage(left, damageType, instigatedBy, damageCauser);
		}
	}
	return left;
}

void AQPCharacterPlayer::OnTakeDamage(
	AActor* damagedActor, float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser)
{
	Super::OnTakeDamage(damagedActor, damage, damageType, instigatedBy, damageCauser);
	mLastDamageTime = GetWorld()->GetTimeSeconds();
}

void AQPCharacterPlayer::TickHealthGeneration(float deltaSeconds)
{
	const float health = mHealthComponent->GetCurrentHealth();
	if (health < mHealthComponent->GetMaxHealth() && GetWorld()->GetTimeSeconds() - mLastDamageTime >= mHealthGenerationWaitTime)
	{
		const float rate = mHealthGenerationRateOverHealthAmount.GetRichCurveConst()->Eval(health);
		if (rate > 0.f)
		{
			mHealthComponent->Heal(rate * deltaSeconds, false);
		}
	}
}

void AQPCharacterPlayer::ApplyDamagePostProcess()
{
	if (!IsLocallyControlled())
	{
		return;
	}
	if (mTakeDamagePostProcess)
	{
		mTakeDamagePostProcess->BlendWeight = 1.f;
	}
	mDamageIndicatorSpeed = 30.f;
	mDesiredDamageIndicator = FMath::Clamp(mCurrentDamageIndicator + 1.f, 0.f, mMaxDamageIndicator);
}

void AQPCharacterPlayer::UpdateDamageIndicator(float deltaSeconds)
{
	const float distance = mDesiredDamageIndicator - mCurrentDamageIndicator;
	mCurrentDamageIndicator =
		mDamageIndicatorSpeed > 0.f && FMath::Square(distance) >= UE_SMALL_NUMBER
			? mCurrentDamageIndicator + distance * FMath::Clamp(mDamageIndicatorSpeed * deltaSeconds, 0.f, 1.f)
			: mDesiredDamageIndicator;
	mDesiredDamageIndicator = 0.f;
	mDamageIndicatorSpeed = 3.f;
}

void AQPCharacterPlayer::Died(AActor* thisActor)
{
	// A player's body stays until the player respawns. Other bodies are removed after a while.
	mKeepBodyAfterDeath = IsPossessed();
	if (HasAuthority() && mPortalData.Valid)
	{
		mPortals->Leave();
	}
	if (HasAuthority() && IsDrivingVehicle())
	{
		mDrivenVehicle->DriverLeave();
	}
	if (!mKeepBodyAfterDeath)
	{
		SpawnDeathCrate(EPlayerKeepInventoryMode::Keep_Nothing, mInventory);
	}
	if (HasAuthority())
	{
		const UNetConnection* const connection = GetNetConnection();
		UE_LOG(LogPlayers, Display, TEXT("\"%s\" (%s) has died"), *mCachedPlayerName.Replace(TEXT("\""), TEXT("'")),
			connection      ? *connection->LowLevelGetRemoteAddress(true)
			: IsPossessed() ? TEXT("here")
							: TEXT("away"));
		if (AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(this))
		{
			time->ResetNumberOfDaysSinceLastDeath();
		}
		// Unequips the build gun, so that its hologram disappears on the server and all clients.
		UnequipBuildGun();
	}
	Super::Died(thisActor);
	RagdollCharacter(true);
	UpdateRepresentation();
	mOnDeathGameUIDelegate.Broadcast();
}

void AQPCharacterPlayer::FellOutOfWorld(const UDamageType&)
{
	if (IsAliveAndWell())
	{
		GetHealthComponent()->Kill();
	}
}

void AQPCharacterPlayer::DoRagdoll_Internal()
{
	if (IsRagdolled() && IsDrivingVehicle())
	{
		HasAuthority() ? void(mDrivenVehicle->DriverLeave()) : StopDriving(mDrivenVehicle);
	}
	Super::DoRagdoll_Internal();
	if (IsRagdolled())
	{
		for (AQPEquipment* const equipment : TArray<TObjectPtr<AQPEquipment>>(mActiveEquipments))
		{
			if (IsValid(equipment))
			{
				equipment->DisableEquipment();
			}
		}
	}
	if (IsLocallyControlled() && GetController())
	{
		// Keeps the movement keys bound in a ragdoll, to notice when the player releases them.
		mKeys->CloseEmoteWheel();
		UnbindActions();
		BindActions(IsRagdolled() ? EActionsToBind::Camera | EActionsToBind::Movement : EActionsToBind::All);
		GetController()->SetIgnoreMoveInput(IsRagdolled());
		SetCameraMode(IsRagdolled() ? ECameraMode::ECM_ThirdPerson : ECameraMode::ECM_FirstPerson);
	}
	// Corrects the height of the mesh, which is different if the player still crouches after the ragdoll.
	KeepMesh3POnGround();
	UpdateEquipmentVisibility();
	UpdatePlayerNameTagLocation();
}
