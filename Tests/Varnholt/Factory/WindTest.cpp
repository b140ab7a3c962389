#include "Engine/World.h"
#include "Environment/QPCollectionParamUniformFloat.h"
#include "Materials/MaterialParameterCollection.h"
#include "Materials/MaterialParameterCollectionInstance.h"
#include "Math/RandomStream.h"
#include "Particles/ParticleSystemComponent.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(Wind, ParticlesUseWindFromMaterialParameters)
{
	FTestWorld world;
	UQPCollectionParamUniformFloat* const wind = NewObject<UQPCollectionParamUniformFloat>(world);
	EXPECT_EQ(wind->GetValue(), FVector::ZeroVector);

	wind->Collection = NewObject<UMaterialParameterCollection>(wind);
	wind->Collection->ScalarParameters.Add(TEXT("WindSpeed"), 2.f);
	EXPECT_EQ(wind->GetValue(), FVector::ZeroVector) << "no direction";
	wind->Collection->VectorParameters.Add(TEXT("WindDirection"), FLinearColor(0, 1, 0));

	FRandomStream stream(7);
	const double gust = FRandomStream(7).GetFraction();
	EXPECT_NEAR(wind->GetValue(0, nullptr, 0, &stream).Y, 2 * (1500 - 500 * gust), 0.01);

	wind->IntensityMin = wind->IntensityMax = 100.f;
	world->GetParameterCollectionInstance(wind->Collection)->SetScalarParameterValue(TEXT("WindSpeed"), 3.f);
	UParticleSystemComponent* const particles = NewObject<UParticleSystemComponent>(world.Spawn<AActor>());
	EXPECT_EQ(wind->GetValue(), FVector(0, 200, 0));
	EXPECT_EQ(wind->GetValue(0, particles), FVector(0, 300, 0)) << "the wind of its world";
}
