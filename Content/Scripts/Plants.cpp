#include "AkAudioEvent.h"
#include "AkGameplayStatics.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Environment/Foliage/QPFoliagePickup.h"
#include "Environment/Foliage/QPFoliageResourceUserData.h"
#include "Kismet/GameplayStatics.h"
#include "Particles/ParticleSystem.h"
#include "Vehicles/QPWheeledVehicle.h"

// Effects and sounds where a plant is picked or crushed

namespace
{
	void Play(UObject* world, UParticleSystem* effect, UAkAudioEvent* sound, const FVector& place)
	{
		UGameplayStatics::SpawnEmitterAtLocation(world, effect, place);
		UAkGameplayStatics::PostEventAtLocation(sound, place, FRotator::ZeroRotator, world);
	}

	const FScriptBodyRegistration PlayPickup(
		TEXT("Plants.PlayPickup"), MakeScriptBody(
									   [](AQPFoliagePickup* self, const UQPFoliageResourceUserData* data, const FVector& place)
									   {
										   if (data)
										   {
											   Play(self, data->mPickupEffect, data->mPickupEvent, place);
										   }
									   }));
	const FScriptBodyRegistration PlayCrushed(TEXT("Plants.PlayCrushed"),
		MakeScriptBody([](AQPWheeledVehicle* self, UParticleSystem* effect, UAkAudioEvent* sound, FVector place)
			{ Play(self, effect, sound, place); }));
}
