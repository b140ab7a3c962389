#include "Equipment/Weapons/QPEquipmentStunSpear.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/SceneComponent.h"
#include "Creatures/QPNoise.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Equipment/QPDamageType.h"
#include "Framework/CollisionChannels.h"
#include "HAL/IConsoleManager.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"

static TAutoConsoleVariable<bool> DebugSpears(TEXT("QPEquipmentStunSpear.Debug"), false,
	TEXT("Controls whenever the debug drawing for stun spear weapons is enabled or not"));
static TAutoConsoleVariable<bool> DisableClientCoolDown(TEXT("QPEquipmentStunSpear.DisableClientCoolDown"), false,
	TEXT("When true, disables any kind of swing cooldown checks on the client"));

static void Tell(const FColor& color, const FString& message)
{
	if (DebugSpears.GetValueOnGameThread())
	{
		GEngine->AddOnScreenDebugMessage(-1, 5.f, color, message);
	}
}

AQPEquipmentStunSpear::AQPEquipmentStunSpear()
{
	SetRootComponent(CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent")));
	mEquipmentSlot = EEquipmentSlot::ES_ARMS;
	mDefaultEquipmentActions |= EDefaultEquipmentAction::PrimaryFire;
	mArmAnimation = EArmEquipment::AE_StunSpear;
}

void AQPEquipmentStunSpear::HandleDefaultEquipmentActionEvent(
	EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent)
{
	Super::HandleDefaultEquipmentActionEvent(action, actionEvent);
	if (action == EDefaultEquipmentAction::PrimaryFire && actionEvent == EDefaultEquipmentActionEvent::Pressed &&
		IsLocalInstigator())
	{
		Local_SwingWeapon();
	}
}

void AQPEquipmentStunSpear::Local_SwingWeapon()
{
	const double now = GetWorld()->GetTimeSeconds();
	if (!IsLocalInstigator() ||
		(now - mSecondSwingTime <= mSecondSwingUseCoolDown && !DisableClientCoolDown.GetValueOnGameThread()))
	{
		return;
	}
	const double sinceFirst = now - mFirstSwingTime;
	const bool isSecond = sinceFirst <= mSecondSwingMaxDelay;
	if (isSecond && sinceFirst <= mSecondSwingMinDelay)
	{
		return;
	}
	if (isSecond)
	{
		mSecondSwingTime = now;
	}
	else
	{
		mFirstSwingTime = now;
		mAttacksLeft = 2;
	}
	PlayStunEffects(isSecond);
	HasAuthority() ? Multicast_PlaySwingEffects(isSecond) : Server_ProcessPlayerSwing(isSecond);
}

void AQPEquipmentStunSpear::Server_ProcessPlayerSwing_Implementation(bool secondSwing)
{
	// Factors by which calls may arrive early or late. An early swing does not make the next one possible earlier.
	constexpr double Early = 2. / 3;
	constexpr double Late = 1.5;
	const double now = GetWorld()->GetTimeSeconds();
	const double sinceFirst = now - mFirstSwingTime;
	if (!IsEquipped())
	{
		return;
	}
	if (now - mSecondSwingTime <= mSecondSwingUseCoolDown * Early)
	{
		Tell(FColor::Red, TEXT("QPEquipmentStunSpear::ProcessPlayerSwing: Client swung while cooldown from second swing is still "
							   "active, denying swing"));
		return;
	}
	if (secondSwing)
	{
		if (sinceFirst < mSecondSwingMinDelay * Early || sinceFirst > mSecondSwingMaxDelay * Late)
		{
			Tell(
				FColor::Red, TEXT("QPEquipmentStunSpear::ProcessPlayerSwing: [FirstSwing] Client swung too late/early for second "
								  "swing, denying swing"));
			return;
		}
		mSecondSwingTime = FMath::Max(now, mFirstSwingTime + mSecondSwingMinDelay);
		++mAttacksLeft;
	}
	else
	{
		if (sinceFirst <= mSecondSwingMaxDelay * Early)
		{
			Tell(FColor::Red,
				TEXT("QPEquipmentStunSpear::ProcessPlayerSwing: [FirstSwing] Client swung too early, denying swing"));
			return;
		}
		mFirstSwingTime =
			FMath::Max(now, FMath::Max(mFirstSwingTime + mSecondSwingMaxDelay, mSecondSwingTime + mSecondSwingUseCoolDown));
		// Each swing allows one attack. Otherwise, a modified client could make two attacks with one swing.
		mAttacksLeft = 1;
	}
	Multicast_PlaySwingEffects(secondSwing);
}

void AQPEquipmentStunSpear::Multicast_PlaySwingEffects_Implementation(bool secondSwing)
{
	if (!IsLocalInstigator())
	{
		PlayStunEffects(secondSwing);
	}
}

void AQPEquipmentStunSpear::Local_Attack()
{
	constexpr double FurtherFromBehind = 1.3;
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	if (!character || !character->IsLocallyControlled() || !character->IsAliveAndWell())
	{
		return;
	}
	if (mAttacksLeft == 0)
	{
		Tell(FColor::Red, TEXT("QPEquipmentStunSpear::Local_Attack: called too frequently on the client."));
		return;
	}
	--mAttacksLeft;
	FVector eyes;
	FRotator view;
	character->GetActorEyesViewPoint(eyes, view);
	if (const AController* const player = character->GetController())
	{
		player->GetPlayerViewPoint(eyes, view);
	}
	const double reach = mAttackDistance * (GetInstigatorCameraMode() == ECameraMode::ECM_ThirdPerson ? FurtherFromBehind : 1.);
	FCollisionQueryParams params(TEXT("Blow"), false, character);
	params.AddIgnoredActor(this);
	params.bReturnPhysicalMaterial = true;
	TArray<FHitResult> met;
	GetWorld()->SweepMultiByChannel(met, eyes, eyes + view.Vector() * reach, FQuat::Identity, WeaponChannel,
		FCollisionShape::MakeSphere(mAttackSweepRadius), params);
	TArray<FHitResult> hits;
	for (const FHitResult& hit : met)
	{
		if (hit.GetActor() &&
			!hits.ContainsByPredicate([&hit](const FHitResult& known) { return known.GetActor() == hit.GetActor(); }))
		{
			hits.Add(hit);
		}
	}
	if (!hits.IsEmpty())
	{
		PlayHitEffectsInternal(hits);
	}
	Server_ProcessAttack(hits);
}

bool AQPEquipmentStunSpear::CouldReach(const FHitResult& hit, const FVector& from) const
{
	constexpr double Tolerance = 1.8;
	const double reach = mAttackDistance * Tolerance;
	const AActor* const actor = hit.GetActor();
	// With longer normals, UQPRadialDamageType would explode far away from the hit.
	constexpr double MaxNormalSize = 1.1;
	if (!IsValid(actor) || FMath::Max(hit.Normal.Size(), hit.ImpactNormal.Size()) > MaxNormalSize ||
		FVector::Dist(hit.Location, from) > reach || FVector::Dist(hit.ImpactPoint, from) > reach ||
		actor->GetComponentsBoundingBox().ComputeSquaredDistanceToPoint(from) > FMath::Square(reach))
	{
		return false;
	}
	FCollisionQueryParams params(TEXT("Blow"), false, GetInstigator());
	params.AddIgnoredActor(this);
	params.AddIgnoredActor(actor);
	// A modified client may report an ImpactPoint in front of a wall. So the trace ends at the actor's bounds instead.
	const FVector struck = actor->GetComponentsBoundingBox().GetClosestPointTo(hit.ImpactPoint);
	return !GetWorld()->LineTraceTestByChannel(from, struck, WeaponChannel, params);
}

QP_SERVER_CALL(AQPEquipmentStunSpear, Server_ProcessAttack).OnAnyPlayer().FromAfar(); // CouldReach is stricter
void AQPEquipmentStunSpear::Server_ProcessAttack_Implementation(const TArray<FHitResult>& hitResults)
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	if (!character || !character->IsAliveAndWell())
	{
		return;
	}
	if (!IsLocalInstigator())
	{
		if (mAttacksLeft <= 0)
		{
			Tell(FColor::Red, TEXT("QPEquipmentStunSpear::ProcessAttack: Denying client attack, already processed all attacks "
								   "since last swing"));
			return;
		}
		--mAttacksLeft;
		Tell(FColor::Green,
			FString::Printf(
				TEXT("QPEquipmentStunSpear::ProcessAttack: Accepting client attack. Attacks left in the current swing: %d"),
				mAttacksLeft));
	}
	const FVector eyes = character->GetPawnViewLocation();
	TArray<FHitResult> accepted;
	for (const FHitResult& hit : hitResults)
	{
		AActor* const actor = hit.GetActor();
		if (!CouldReach(hit, eyes) || actor == character ||
			accepted.ContainsByPredicate([actor](const FHitResult& known) { return known.GetActor() == actor; }))
		{
			continue;
		}
		accepted.Add(hit);
		for (const UQPDamageType* const type : mDamageTypes)
		{
			type->ProcessDamage(hit, character->GetController(), this, type->mDamageAmount, {});
		}
	}
	if (!accepted.IsEmpty())
	{
		Multicast_PlayHitEffects(accepted);
	}
	UQPNoise::MakeNoiseOfType(mAttackNoise, this, eyes);
}

void AQPEquipmentStunSpear::Multicast_PlayHitEffects_Implementation(const TArray<FHitResult>& hitResults)
{
	if (!IsLocalInstigator())
	{
		PlayHitEffectsInternal(hitResults);
	}
}

void AQPEquipmentStunSpear::PlayHitEffectsInternal(const TArray<FHitResult>& hitResults)
{
	if (!GetInstigatorCharacter())
	{
		return;
	}
	PlayHitEffects(hitResults);
	for (const FHitResult& hit : hitResults)
	{
		for (const UQPDamageType* const type : mDamageTypes)
		{
			type->SpawnEffects(hit, GetInstigator());
		}
	}
}
