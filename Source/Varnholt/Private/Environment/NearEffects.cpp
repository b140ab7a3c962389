#include "NearEffects.h"

#include "AkComponent.h"
#include "GameFramework/Actor.h"
#include "Particles/ParticleSystemComponent.h"

void StartNearEffects(const AActor& actor)
{
	actor.ForEachComponent<UParticleSystemComponent>(false,
		[](UParticleSystemComponent* particles)
		{
			particles->Activate();
			particles->SetComponentTickEnabled(true);
		});
	actor.ForEachComponent<UAkComponent>(false,
		[](UAkComponent* sound)
		{
			if (!sound->IsRegistered())
			{
				sound->RegisterComponent();
			}
			sound->Activate();
			sound->PostAssociatedAkEvent();
		});
}

void StopNearEffects(const AActor& actor)
{
	actor.ForEachComponent<UParticleSystemComponent>(false,
		[](UParticleSystemComponent* particles)
		{
			particles->Deactivate();
			particles->SetComponentTickEnabled(false);
		});
	actor.ForEachComponent<UAkComponent>(false,
		[](UAkComponent* sound)
		{
			if (sound->IsRegistered())
			{
				sound->Stop();
				sound->Deactivate();
				sound->UnregisterComponent();
			}
		});
}
