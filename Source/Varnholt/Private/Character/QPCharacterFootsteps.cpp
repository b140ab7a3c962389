#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "AkGameplayStatics.h"
#include "Character/QPCharacterBase.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Creatures/QPNoise.h"
#include "Engine/BlockingVolume.h"
#include "Engine/World.h"
#include "Environment/QPProximitySubsystem.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/PhysicsVolume.h"
#include "Kismet/GameplayStatics.h"
#include "PhysicalMaterials/PhysicalMaterial.h"
#include "PhysicsEngine/PhysicsSettings.h"
#include "VarnholtLog.h"

// Sounds, particles and decals of footsteps and landings, chosen by the surface and by the water above it.

static FString GetPhysicalSurfaceName(const UPhysicalMaterial* material)
{
	const FPhysicalSurfaceName* const surface =
		material ? UPhysicsSettings::Get()->PhysicalSurfaces.FindByPredicate(
					   [material](const FPhysicalSurfaceName& it) { return it.Type == material->SurfaceType; })
				 : nullptr;
	return surface ? surface->Name.ToString() : FString(TEXT("Surface_Default"));
}

/** Creates the component on which the caller then plays the event. Returns null if no listener is near enough. */
static UAkComponent* MakeGroundSound(
	AQPCharacterBase& character, UAkAudioEvent* event, const FHitResult& ground, float waterDepth)
{
	if (!UQPBlueprintFunctionLibrary::ImpactEffectIsWithinDistance(
			&character, &character, ground.ImpactPoint, event->MaxAttenuationRadius))
	{
		return nullptr;
	}
	UAkComponent* const sound = UAkGameplayStatics::SpawnAkComponentAtLocation(
		&character, event, ground.ImpactPoint, FRotator::ZeroRotator, false, FString(), true);
	if (sound)
	{
		sound->SetSwitch(nullptr, TEXT("Footstep_Surface"),
			waterDepth >= 0 ? FString(TEXT("Surface_Water")) : GetPhysicalSurfaceName(ground.PhysMaterial.Get()));
		sound->SetRTPCValue(nullptr, waterDepth, 0, TEXT("RTPC_WaterDepth"));
	}
	return sound;
}

bool AQPCharacterBase::TraceForGround(
	const FVector& traceStart, const FVector& traceEnd, FHitResult& out_hitResult, float& out_waterDepth) const
{
	// Static, to reuse its memory: this runs for every footstep of every character.
	static TArray<FHitResult> hits;
	out_waterDepth = -1.f;
	FCollisionQueryParams params(TEXT("Footstep"), false, this);
	params.bReturnPhysicalMaterial = true;
	const bool isBlocked = GetWorld()->LineTraceMultiByChannel(hits, traceStart, traceEnd, ECC_Camera, params);
	const FHitResult* surface = nullptr;
	for (const FHitResult& hit : hits)
	{
		const AActor* const actor = hit.GetActor();
		if (actor && actor->IsA<AVolume>() && !actor->IsA<ABlockingVolume>())
		{
			const APhysicsVolume* const volume = Cast<APhysicsVolume>(actor);
			surface = volume && volume->bWaterVolume ? &hit : surface;
			continue;
		}
		out_hitResult = hit;
		out_waterDepth = surface ? float(surface->ImpactPoint.Z - hit.ImpactPoint.Z) : -1.f;
	}
	return isBlocked;
}

void AQPCharacterBase::PlayFootstepEffect_Implementation(int32 footDown, bool playSound)
{
	if (!mFeetNames.IsValidIndex(footDown))
	{
		UE_LOG(LogGame, Warning, TEXT("%s::PlayFootstepEffect( %i ) ignored, no feet name"), *GetName(), footDown);
		return;
	}
	const USkeletalMeshComponent* const mesh = GetMainMesh();
	if (!mesh)
	{
		UE_LOG(LogGame, Warning, TEXT("%s::PlayFootstepEffect( %i ) ignored, no skeletal mesh"), *GetName(), footDown);
		return;
	}
	const FTransform foot = mesh->GetSocketTransform(mFeetNames[footDown]);
	constexpr double Reach = 100;
	FHitResult ground;
	float waterDepth;
	if (!TraceForGround(foot.GetLocation() + FVector(0, 0, Reach), foot.GetLocation() - FVector(0, 0, Reach), ground, waterDepth))
	{
		return;
	}
	if (playSound)
	{
		PlayFootstepAudio(footDown, ground, waterDepth);
	}
	const FFootstepEffect& effect = GetFootstepEffect(ground);
	PlayFootstepParticle(ground, effect, foot.Rotator());
	PlaceFootstepDecal(ground, effect, foot.Rotator(), footDown);
}

void AQPCharacterBase::PlayFootstepAudio(int32 footDown, const FHitResult& hit, float waterDepth)
{
	UAkAudioEvent* const event = GetFootstepEvent(footDown);
	if (!event)
	{
		return;
	}
	const UQPCharacterMovementComponent* const movement = Cast<UQPCharacterMovementComponent>(GetCharacterMovement());
	const bool isSprinting = movement && movement->GetIsSprinting();
	if (movement && !movement->IsCrouching() && HasAuthority())
	{
		UQPNoise::MakeNoiseOfType(
			isSprinting && mFootstepSprintingNoiseClass ? mFootstepSprintingNoiseClass : mFootstepWalkingNoiseClass, this,
			hit.ImpactPoint);
	}
	if (UAkComponent* const sound = MakeGroundSound(*this, event, hit, waterDepth))
	{
		sound->SetSwitch(nullptr, TEXT("MovementState"), isSprinting ? TEXT("Sprinting") : TEXT("Walking"));
		sound->PostAssociatedAkEvent();
	}
}

void AQPCharacterBase::PlayFootstepParticle(const FHitResult& hit, const FFootstepEffect& effect, const FRotator& rotation)
{
	constexpr float AlwaysSeen = 250.f;
	if (effect.Particle && UQPBlueprintFunctionLibrary::ImpactEffectIsRelevant(
							   this, this, hit.ImpactPoint, mMaxFootstepParticleSpawnDistance, AlwaysSeen, true))
	{
		UGameplayStatics::SpawnEmitterAtLocation(this, effect.Particle, hit.ImpactPoint, rotation);
	}
}

void AQPCharacterBase::PlaceFootstepDecal(
	const FHitResult& hit, const FFootstepEffect& effect, const FRotator& rotation, int32 footDown)
{
	constexpr float AlwaysSeen = 350.f;
	UMaterialInterface* const material =
		effect.GroundDecals.IsValidIndex(footDown) ? effect.GroundDecals[footDown].Get() : nullptr;
	// Dedicated servers return here, because no effect is relevant for them.
	if (!material || !mFootstepDecalSize.IsValidIndex(footDown) ||
		!UQPBlueprintFunctionLibrary::ImpactEffectIsRelevant(
			this, this, hit.ImpactPoint, mMaxFootstepDecalSpawnDistance, AlwaysSeen, true))
	{
		return;
	}
	if (AQPProximitySubsystem* const marks = AQPProximitySubsystem::GetProximitySubsystem(this))
	{
		marks->SpawnPooledDecal(material, mFootstepDecalSize[footDown], hit.ImpactPoint, rotation, mFootstepDecalLifetime);
	}
}

const FFootstepEffect& AQPCharacterBase::GetFootstepEffect(const FHitResult& hitResult) const
{
	return FindFootstepEffect(hitResult, mFootstepEffect, mDefaultFootstepEffect);
}

const FFootstepEffect& AQPCharacterBase::FindFootstepEffect(
	const FHitResult& hitResult, const TArray<FFootstepEffectSurface>& effects, const FFootstepEffect& defaultEffect)
{
	const UPhysicalMaterial* const material = hitResult.PhysMaterial.Get();
	const FFootstepEffectSurface* const found = material ? effects.FindByPredicate([material](const FFootstepEffectSurface& it)
															   { return it.Surface == material->SurfaceType; })
														 : nullptr;
	return found ? found->Effect : defaultEffect;
}

bool AQPCharacterBase::GetWaterFootstepEffect(
	const TArray<FFootstepEffectWater>& effects, float waterDepth, FFootstepEffect& out_effect) const
{
	int32 passed = 0;
	while (passed < effects.Num() && waterDepth > effects[passed].MinWaterDepth)
	{
		++passed;
	}
	if (passed > 0)
	{
		out_effect = effects[passed - 1].Effect;
	}
	return passed > 0;
}

UAkAudioEvent* AQPCharacterBase::GetFootstepEvent(int32 index) const
{
	return mFootstepAudioEvents.IsValidIndex(index) ? mFootstepAudioEvents[index].Get() : nullptr;
}

const FFootstepEffect& AQPCharacterPlayer::GetFootstepEffect(const FHitResult& hitResult) const
{
	return IsFirstPerson() ? FindFootstepEffect(hitResult, m1PFootstepEffect, m1PDefaultFootstepEffect)
						   : Super::GetFootstepEffect(hitResult);
}

UAkAudioEvent* AQPCharacterPlayer::GetFootstepEvent(int32 index) const
{
	if (!IsFirstPerson())
	{
		return Super::GetFootstepEvent(index);
	}
	return m1PFootstepEvent.IsValidIndex(index) ? m1PFootstepEvent[index].Get() : nullptr;
}

void AQPCharacterBase::PlayLandEffects()
{
	if (!mHasLastFallingVelocity)
	{
		return;
	}
	FHitResult ground;
	float waterDepth;
	if (IsAliveAndWell() && mLandEvent)
	{
		const FVector place = GetActorLocation();
		if (!TraceForGround(place + FVector(0, 0, 75), place - FVector(0, 0, 125), ground, waterDepth))
		{
			return;
		}
		if (HasAuthority())
		{
			UQPNoise::MakeNoiseOfType(mFootstepLandingNoiseClass, this, ground.ImpactPoint);
		}
		if (UAkComponent* const sound = MakeGroundSound(*this, mLandEvent, ground, waterDepth))
		{
			sound->SetRTPCValue(nullptr, float(mLastFallingVelocity.Z), 0, TEXT("RTPC_LandVelocity"));
			sound->PostAssociatedAkEvent();
		}
	}
	mHasLastFallingVelocity = false;
}
