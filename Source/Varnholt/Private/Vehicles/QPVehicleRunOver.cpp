#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/DamageEvents.h"
#include "Engine/Engine.h"
#include "Equipment/QPDamageType.h"
#include "Framework/QPGameplayEvents.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "HAL/IConsoleManager.h"
#include "Player/QPPlayerController.h"
#include "SignalrySubsystem.h"
#include "Vehicles/QPVehicle.h"

// Characters that are hit by a vehicle

static void TellOfKnockOver(AQPCharacterBase& character, const AQPVehicle& vehicle)
{
	const AQPCharacterPlayer* const player = Cast<AQPCharacterPlayer>(&character);
	APlayerController* const struck = player ? player->GetQPPlayerController() : nullptr;
	APlayerController* const driver = Cast<APlayerController>(vehicle.GetOwner());
	if (struck)
	{
		USignalrySubsystem::Tell(vehicle.GetGameInstance(), QPGameplayEvents::PlayerKnockedOverByVehicle, {struck});
	}
	else if (!player && driver)
	{
		USignalrySubsystem::Tell(vehicle.GetGameInstance(), QPGameplayEvents::CreatureKnockedOverByVehicle, {driver});
	}
}

void AQPVehicle::RunOver(
	AQPCharacterBase& character, const FVector& push, const FVector& at, const FVector& velocity, float speed)
{
	constexpr float UsualMass = 100.f;
	if (FMath::Abs(speed) <= mRagdollRunOverMinSpeed || velocity.Size() < character.GetMinVehiclePushVelocityForRagdoll() ||
		HasPushedCharacter(&character))
	{
		return;
	}
	AddPushedCharacter(&character);
	const bool wasLying = character.IsRagdolled();
	character.RagdollCharacter(true);
	if (!wasLying)
	{
		TellOfKnockOver(character, *this);
	}
	if (!character.IsRagdolled())
	{
		return;
	}
	character.GetMesh3P()->AddImpulseAtLocation(push * velocity.Size() * (velocity.GetSafeNormal() | push), at);
	character.UpdateRagdollSyncData();
	if (wasLying)
	{
		return;
	}
	const float damage = mDamageAtSpeed.GetRichCurveConst()->Eval(speed);
	const IConsoleVariable* const debug = IConsoleManager::Get().FindConsoleVariable(TEXT("QPWheeledVehicle.Debug"));
	if (debug && debug->GetInt() != 0)
	{
		GEngine->AddOnScreenDebugMessage(-1, 5.f, FColor::Purple, FString::Printf(TEXT("Damage dealt: %f"), damage));
	}
	character.TakeDamage(damage, FDamageEvent(mRunOverDamageTypeClass.Get()), GetController(), this);
	const float mass = character.GetCharacterMovement()->Mass;
	if (mass != UsualMass)
	{
		character.GetMainMesh()->SetMassOverrideInKg(NAME_None, mass, true);
	}
}
