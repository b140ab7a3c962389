#include "SamplePlanet.h"

#include "Components/SceneComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Net/Replication.h"

ASamplePlanet::ASamplePlanet()
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.TickInterval = 0.25f;
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("Root"));
	bReplicates = true;
	bAlwaysRelevant = true;
	NetUpdateFrequency = 0.2f;
	SetReplicateMovement(false);
}

void ASamplePlanet::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(ASamplePlanet, Share);
	DOREPLIFETIME(ASamplePlanet, Speed);
	DOREPLIFETIME(ASamplePlanet, IsMoving);
}

void ASamplePlanet::BeginPlay()
{
	Super::BeginPlay();
	MoveToPlace();
}

void ASamplePlanet::Tick(float dt)
{
	Super::Tick(dt);
	if (IsMoving)
	{
		Share = FMath::Frac(Share + Speed * dt / FMath::Max(Duration, 1.f));
	}
	MoveToPlace();
}

void ASamplePlanet::MoveToPlace()
{
	const float height = UE_PI * Share;
	SetActorLocation(FVector(FMath::Cos(height), 0.3, FMath::Sin(height)) * Distance);
}

// Functions for scripts and cheats

namespace
{
	template <typename T>
	void Change(ASamplePlanet* planet, T ASamplePlanet::*member, T value)
	{
		planet->*member = value;
		planet->ForceNetUpdate();
	}
	const FScriptBodyRegistration Enable(TEXT("Planet.Enable"),
		MakeScriptBody([](ASamplePlanet* self, bool enabled) { Change(self, &ASamplePlanet::IsMoving, enabled); }));
	const FScriptBodyRegistration SetSpeed(TEXT("Planet.SetSpeed"),
		MakeScriptBody([](ASamplePlanet* self, float multiplier) { Change(self, &ASamplePlanet::Speed, multiplier); }));
	const FScriptBodyRegistration SetShare(TEXT("Planet.SetShare"),
		MakeScriptBody([](ASamplePlanet* self, float pct) { Change(self, &ASamplePlanet::Share, pct); }));
}
