#include "Creatures/QPNoise.h"

#include "GameFramework/Actor.h"
#include "Perception/AISense_Hearing.h"

void UQPNoise::MakeNoiseOfType(TSubclassOf<UQPNoise> noise, AActor* instigator, const FVector& location)
{
	if (noise)
	{
		UAISense_Hearing::ReportNoiseEvent(instigator, location, 1.f, instigator, 0.f, noise->GetFName());
	}
}
