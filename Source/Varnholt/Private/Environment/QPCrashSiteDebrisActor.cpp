#include "Environment/QPCrashSiteDebrisActor.h"

#include "Components/BoxComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "NearEffects.h"

AQPCrashSiteDebrisActor::AQPCrashSiteDebrisActor()
{
	mMesh = CreateDefaultSubobject<UStaticMeshComponent>(TEXT("Mesh"));
	mMesh->SetMobility(EComponentMobility::Static);
	RootComponent = mMesh;
	PrimaryActorTick.bCanEverTick = false;
}

void AQPCrashSiteDebrisActor::BeginPlay()
{
	UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
	UQPBlueprintFunctionLibrary::ApplyDefaultColorPrimitiveData(this);
	Super::BeginPlay();
}

void AQPCrashSiteDebrisActor::EndPlay(const EEndPlayReason::Type reason)
{
	UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	Super::EndPlay(reason);
}

void AQPCrashSiteDebrisActor::GainedSignificance_Implementation()
{
	StartNearEffects(*this);
}

void AQPCrashSiteDebrisActor::LostSignificance_Implementation()
{
	StopNearEffects(*this);
}

void AQPCrashSiteDebrisActor::SetInitialState(bool isSignificant)
{
	// Particle components activate themselves when they are registered, although players may be far away.
	isSignificant ? StartNearEffects(*this) : StopNearEffects(*this);
}

AQPCrashSiteDebrisItemBox::AQPCrashSiteDebrisItemBox()
{
	mBoxComponent = CreateDefaultSubobject<UBoxComponent>(TEXT("ItemBox"));
	mBoxComponent->SetCollisionProfileName(TEXT("NoCollision"));
	mBoxComponent->SetMobility(EComponentMobility::Static);
	RootComponent = mBoxComponent;
}
