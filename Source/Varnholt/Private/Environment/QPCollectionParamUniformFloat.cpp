#include "Environment/QPCollectionParamUniformFloat.h"

#include "Engine/World.h"
#include "Materials/MaterialParameterCollection.h"
#include "Materials/MaterialParameterCollectionInstance.h"
#include "Math/RandomStream.h"
#include "Particles/ParticleSystemComponent.h"

FVector UQPCollectionParamUniformFloat::GetValue(float, UObject* data, int32, FRandomStream* stream) const
{
	const float random = stream ? stream->GetFraction() : FMath::FRand();
	if (!Collection)
	{
		return FVector::ZeroVector;
	}
	const UParticleSystemComponent* const component = Cast<UParticleSystemComponent>(data);
	UWorld* const world = component ? component->GetWorld() : nullptr;
	const UMaterialParameterCollectionInstance* const instance =
		world ? world->GetParameterCollectionInstance(Collection) : nullptr;

	float speed = 0.f;
	FLinearColor direction(0, 0, 0);
	if (instance)
	{
		if (!instance->GetScalarParameterValue(WindIntensityParamName, speed) ||
			!instance->GetVectorParameterValue(WindDirectionParamName, direction))
		{
			return FVector::ZeroVector;
		}
	}
	else
	{
		speed = Collection->ScalarParameters.FindRef(WindIntensityParamName);
		direction = Collection->VectorParameters.FindRef(WindDirectionParamName);
	}
	return FVector(direction) * (FMath::Lerp(IntensityMax, IntensityMin, random) * speed);
}
