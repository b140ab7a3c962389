#include "Decor/QPBuildableFloodlight.h"

#include "Components/SceneComponent.h"
#include "Net/Replication.h"

const FName AQPBuildableFloodlight::FIXTURE_COMPONENT_NAME = TEXT("LightFixture");

void AQPBuildableFloodlight::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildableFloodlight, mFixtureAngle, COND_InitialOnly);
}

void AQPBuildableFloodlight::BeginPlay()
{
	TiltFixture(*this, mFixtureAngle);
	Super::BeginPlay();
}

void AQPBuildableFloodlight::TiltFixture(const AActor& actor, int32 angle)
{
	actor.ForEachComponent<USceneComponent>(false,
		[angle](USceneComponent* component)
		{
			if (component->GetFName() == FIXTURE_COMPONENT_NAME)
			{
				const EComponentMobility::Type mobility = component->Mobility;
				component->SetMobility(EComponentMobility::Movable);
				component->SetRelativeRotation(FRotator(angle, 0, 0));
				component->SetMobility(mobility);
			}
		});
}
