#include "Holograms/QPHologram.h"

#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/BoxComponent.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildableRoad.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "HAL/IConsoleManager.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Interface/QPOutlineComponent.h"
#include "Items/QPBuildDescriptor.h"
#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Recipes/QPRecipe.h"
#include "Settings/QPFactorySettings.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<int32> DebugHolograms(
	TEXT("QPHologram.Debug"), 0, TEXT("Enable / Disable hologram debug information\n"), ECVF_Scalability);

const FName AQPHologram::HOLOGRAM_MESH_TAG = TEXT("HologramMesh");

bool AQPHologram::IsDebugging()
{
	return DebugHolograms.GetValueOnGameThread() != 0;
}

AQPHologram::AQPHologram()
{
	bReplicates = true;
	SetHidden(true);
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent"));
	mLoopSound = CreateDefaultSubobject<UAkComponent>(TEXT("LoopSound"));
	mLoopSound->SetupAttachment(RootComponent);
}

void AQPHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPHologram, mPlacementMaterialState);
	DOREPLIFETIME(AQPHologram, mIsChanged);
	DOREPLIFETIME(AQPHologram, mConstructionInstigator);
	DOREPLIFETIME(AQPHologram, mBuildClass);
	DOREPLIFETIME(AQPHologram, mScrollRotation);
	DOREPLIFETIME_CONDITION(AQPHologram, mRecipe, COND_InitialOnly);
}

bool AQPHologram::IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& srcLocation) const
{
	const AQPBuildGun* const gun = GetBuildGun();
	// The player who holds the build gun has a local preview, and does not need the replicated one.
	return gun ? viewTarget != gun->GetOwner() : Super::IsNetRelevantFor(realViewer, viewTarget, srcLocation);
}

// Spawning

AQPHologram* AQPHologram::SpawnPreview(TSubclassOf<UQPRecipe> recipe, AActor* hologramOwner, const FVector& spawnLocation,
	APawn* hologramInstigator, AQPHologram* parent)
{
	// A modified client may send any recipe, including one that builds nothing.
	const bool hasProduct = recipe && !UQPRecipe::GetProducts(recipe).IsEmpty();
	const TSubclassOf<UQPBuildDescriptor> descriptor = hasProduct ? UQPRecipe::GetDescriptorForRecipe(recipe).Get() : nullptr;
	const TSubclassOf<AActor> buildClass = descriptor ? UQPBuildDescriptor::GetBuildClass(descriptor) : nullptr;
	if (!buildClass)
	{
		UE_LOG(LogBuildGun, Warning, TEXT("SpawnHologramFromRecipe, no build class was provided."));
		return nullptr;
	}
	const TSubclassOf<AQPHologram> hologramClass = UQPBuildDescriptor::GetHologramClass(descriptor);
	FActorSpawnParameters parameters;
	parameters.Owner = hologramOwner;
	parameters.bDeferConstruction = true;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	const FTransform place(spawnLocation);
	AQPHologram* const hologram =
		hologramClass ? hologramOwner->GetWorld()->SpawnActor<AQPHologram>(hologramClass, place, parameters) : nullptr;
	if (!hologram)
	{
		UE_LOG(LogBuildGun, Warning, TEXT("SpawnHologramFromRecipe, no hologram class specified for build class '%s'."),
			*buildClass->GetName());
		return nullptr;
	}
	hologram->mConstructionInstigator = hologramInstigator;
	hologram->mParent = parent;
	hologram->SetRecipe(recipe);
	hologram->mBuildClass = buildClass;
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(hologram->GetWorld());
	hologram->mCanBePlacedInBlueprintDesigner = blueprints && blueprints->IsAllowedInBlueprintDesigner(buildClass);
	hologram->SpawnChildren(hologramOwner, spawnLocation, hologramInstigator);
	hologram->FinishSpawning(place);
	UQPBlueprintFunctionLibrary::ApplyDefaultColorPrimitiveData(hologram);
	return hologram;
}

void AQPHologram::SetRecipe(TSubclassOf<UQPRecipe> recipe)
{
	check(recipe);
	mRecipe = recipe;
}

TSubclassOf<UQPItemDescriptor> AQPHologram::GetItemDescriptor() const
{
	const TArray<FItemAmount> products = UQPRecipe::GetProducts(mRecipe);
	check(products.Num() == 1);
	return products[0].ItemClass;
}

void AQPHologram::BeginPlay()
{
	check(mBuildClass);
	Super::BeginPlay();
	mValidHitClasses = {AQPBuildableFoundation::StaticClass(), AQPBuildableRailroadTrack::StaticClass(),
		AQPBuildableRoad::StaticClass(), AQPBuildableBlueprintDesigner::StaticClass()};

	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	mValidPlacementMaterial = mUseSimplifiedHologramMaterial ? settings->mDefaultValidPlacementMaterialSimplified
															 : settings->mDefaultValidPlacementMaterial;
	mInvalidPlacementMaterial = settings->mDefaultInvalidPlacementMaterial;
	SetupComponents();
	SetMaterialState(mPlacementMaterialState);
	if (settings->mHologramLoopSound)
	{
		mLoopSound->AkAudioEvent = settings->mHologramLoopSound;
		mLoopSound->PostAssociatedAkEvent();
	}
	if (HasAuthority())
	{
		AddConstructDisqualifier(UQPCDInitializing::StaticClass());
		SetReplicateMovement(true);
	}
	InitializeClearanceData();
	PostInitializeClearanceData();
}

void AQPHologram::Destroyed()
{
	for (AQPHologram* const child : mChildren)
	{
		if (IsValid(child))
		{
			child->Destroy();
		}
	}
	mChildren.Empty();
	HideClearanceOverlaps();
	Super::Destroyed();
}

void AQPHologram::SetActorHiddenInGame(bool hidden)
{
	if (IsHidden() != hidden)
	{
		if (IsValid(mClearanceDetector.Get()))
		{
			mClearanceDetector->SetCollisionEnabled(hidden ? ECollisionEnabled::NoCollision : ECollisionEnabled::QueryOnly);
		}
		for (AQPHologram* const child : mChildren)
		{
			if (IsValid(child))
			{
				child->SetActorHiddenInGame(hidden || child->IsDisabled());
			}
		}
		HideClearanceOverlaps();
	}
	Super::SetActorHiddenInGame(hidden);
}

// Child previews

AQPHologram* AQPHologram::SpawnChildHologramFromRecipe(
	AQPHologram* parent, FName hologramName, TSubclassOf<UQPRecipe> recipe, AActor* hologramOwner, const FVector& spawnLocation)
{
	check(parent);
	AQPHologram* const child =
		recipe ? SpawnPreview(recipe, hologramOwner ? hologramOwner : parent, spawnLocation, nullptr, parent) : nullptr;
	if (child)
	{
		parent->AddChild(child, hologramName);
	}
	return child;
}

void AQPHologram::AddChild(AQPHologram* child, FName hologramName)
{
	child->mParent = this;
	child->mHologramNameWithinParent = hologramName;
	child->mConstructionInstigator = mConstructionInstigator;
	const AQPHologram* const other = FindChildHologramByName(hologramName);
	checkf(!other, TEXT("AQPHologram::AddChild called for two children holograms with the same name %s. Holograms: %s vs %s"),
		*hologramName.ToString(), *GetNameSafe(other), *child->GetName());
	mChildren.Add(child);
	mChildrenNameLookupMap.Add(hologramName, child);
}

TArray<AQPHologram*> AQPHologram::GetHologramChildren() const
{
	return TArray<AQPHologram*>(mChildren);
}

AQPHologram* AQPHologram::FindChildHologramByName(FName hologramName) const
{
	const TObjectPtr<AQPHologram>* const child = mChildrenNameLookupMap.Find(hologramName);
	return child ? child->Get() : nullptr;
}

void AQPHologram::SetDisabled(bool disabled)
{
	mIsDisabled = disabled;
	if (disabled)
	{
		SetActorHiddenInGame(true);
	}
	else if (GetOwner())
	{
		SetActorHiddenInGame(GetOwner()->IsHidden());
	}
}

// Ownership

AQPBuildGun* AQPHologram::GetBuildGun() const
{
	return Cast<AQPBuildGun>(GetOwner());
}

UQPBuildGunStateBuild* AQPHologram::GetBuildState() const
{
	const AQPBuildGun* const gun = GetBuildGun();
	return gun ? Cast<UQPBuildGunStateBuild>(gun->GetCurrentState()) : nullptr;
}

UQPOutlineComponent* AQPHologram::GetBuilderOutline() const
{
	const AQPBuildGun* const gun = GetBuildGun();
	const AQPCharacterPlayer* const builder = gun ? gun->GetPlayerCharacter() : nullptr;
	return builder ? builder->GetOutline() : nullptr;
}

bool AQPHologram::IsLocalHologram() const
{
	const AQPBuildGun* const gun = GetBuildGun();
	const AQPCharacterPlayer* const builder = gun ? gun->GetPlayerCharacter() : nullptr;
	return builder && builder->IsLocallyControlled();
}

void AQPHologram::OnSnap()
{
	if (IsLocalHologram())
	{
		Client_PlaySnapSound();
	}
}

void AQPHologram::Client_PlaySnapSound_Implementation()
{
	if (UAkAudioEvent* const sound = UQPFactorySettings::Get()->mHologramSnapSound)
	{
		mLoopSound->PostAkEvent(sound);
	}
}
