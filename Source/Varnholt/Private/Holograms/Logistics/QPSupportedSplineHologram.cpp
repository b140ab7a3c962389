#include "Holograms/Logistics/QPSupportedSplineHologram.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPConnectionComponent.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/Logistics/QPSupportHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"

AQPSupportedSplineHologram::AQPSupportedSplineHologram()
{
	mNeedsValidFloor = false;
	mUseBuildClearanceOverlapSnapp = false;
	mUseSimplifiedHologramMaterial = true;
	mUseConveyorConnectionFrameMesh = mUseConveyorConnectionArrowMesh = false;
	mUsePipeConnectionFrameMesh = mUsePipeConnectionArrowMesh = false;
}

void AQPSupportedSplineHologram::BeginPlay()
{
	Super::BeginPlay();
	AddValidHitClass(AQPBuildable::StaticClass());
}

// Supports that hold the ends

AQPBuildableHologram* AQPSupportedSplineHologram::FindSupport(int32 end) const
{
	const FSupports supports = GetSupports(end);
	AQPBuildableHologram* const* const found =
		supports.FindByPredicate([](const AQPBuildableHologram* support) { return !support->IsDisabled(); });
	return found ? *found : nullptr;
}

const FHitResult& AQPSupportedSplineHologram::UpdateAim(const FHitResult& hitResult)
{
	if (!IsHologramLocked())
	{
		mLastAim = hitResult;
	}
	return mLastAim;
}

FVector AQPSupportedSplineHologram::FindGoal(const FHitResult& hitResult) const
{
	// While the player adjusts the height of the support, the aim may be far behind it, or even behind the start.
	const AQPBuildableHologram* const support = IsPlacingStart() ? nullptr : FindSupport(1);
	return support ? support->GetActorLocation() : hitResult.Location;
}

AQPBuildableHologram* AQPSupportedSplineHologram::SpawnSupport(const TCHAR* name, int32 end, TSubclassOf<UQPRecipe> recipe,
	AActor* hologramOwner, const FVector& spawnLocation, bool mustBeKnown)
{
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld());
	if (!recipe || (mustBeKnown && !(recipes && recipes->IsRecipeAvailable(recipe))))
	{
		return nullptr;
	}
	AQPBuildableHologram* const support = CastChecked<AQPBuildableHologram>(
		SpawnChildHologramFromRecipe(this, *FString::Printf(TEXT("%s%d"), name, end), recipe, hologramOwner, spawnLocation));
	support->SetDisabled(true);
	support->SetHideGuidelineVisuals(true);
	return support;
}

void AQPSupportedSplineHologram::HandOnSnapping(AQPHologram* support) const
{
	support->SetSnapToGuideLines(mSnapToGuideLines);
	support->SetUseAutomaticBuildClearanceOverlapSnapp(mUseAutomaticBuildClearanceOverlapSnapp);
}

bool AQPSupportedSplineHologram::TrySnapSupport(AQPBuildableHologram* support, const FHitResult& hitResult)
{
	HandOnSnapping(support);
	if (!support->TrySnapToActor(hitResult))
	{
		return false;
	}
	support->SetDisabled(false);
	if (IsChoosingPlace())
	{
		ForgetSnapped(GetActiveEnd());
	}
	return true;
}

// Following the player's aim

bool AQPSupportedSplineHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return Super::IsValidHitResult(hitResult) || GetSupports(GetActiveEnd())
													 .ContainsByPredicate([&hitResult](const AQPBuildableHologram* support)
														 { return support->IsValidHitResult(hitResult); });
}

void AQPSupportedSplineHologram::PreHologramPlacement(const FHitResult& hitResult)
{
	Super::PreHologramPlacement(hitResult);
	if (!IsHologramLocked() && IsChoosingPlace())
	{
		for (AQPBuildableHologram* const support : GetSupports(GetActiveEnd()))
		{
			support->SetDisabled(true);
		}
	}
}

void AQPSupportedSplineHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	AQPSupportHologram* const support = GetStandingSupport(GetActiveEnd());
	if (IsChoosingPlace())
	{
		ForgetSnapped(GetActiveEnd());
		if (support)
		{
			support->SetDisabled(false);
		}
	}
	if (support)
	{
		HandOnSnapping(support);
		support->SetHologramLocationAndRotation(hitResult);
	}
}

void AQPSupportedSplineHologram::OnInvalidHitResult()
{
	Super::OnInvalidHitResult();
	SetUpgradedLine(nullptr);
	// CheckValidPlacement is not called for hidden previews. If another player replaces the line at the start, this preview has to snap to
	// the new line within two seconds, because the old one is destroyed then.
	TakeNewPartners();
	if (!IsChoosingPlace())
	{
		if (AQPSupportHologram* const support = GetStandingSupport(GetActiveEnd()))
		{
			support->OnInvalidHitResult();
		}
	}
	else if (!GetSnappedConnection(GetActiveEnd()))
	{
		for (AQPBuildableHologram* const support : GetSupports(GetActiveEnd()))
		{
			support->OnInvalidHitResult();
		}
	}
}

bool AQPSupportedSplineHologram::TryUpgrade(const FHitResult& hitResult)
{
	AActor* const line = hitResult.GetActor();
	const bool canUpgrade = mBuildStep == ESplineHologramBuildStep::SHBS_FindStart && line && CanTakePlaceOf(line);
	SetUpgradedLine(canUpgrade ? line : nullptr);
	if (canUpgrade)
	{
		// Removes the connection at which the player has aimed before. TakeConnectionsOf finds those of the line.
		ForgetSnapped(0);
		TakeShapeOf(line);
	}
	return canUpgrade;
}

AQPHologram* AQPSupportedSplineHologram::GetNudgeHologramTarget()
{
	AQPHologram* const support = FindSupport(GetActiveEnd());
	return support ? support : this;
}

// Build steps

bool AQPSupportedSplineHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	SetIsChanged(true);
	if (const AActor* const line = GetUpgradedActor())
	{
		TakeConnectionsOf(line);
		return true;
	}
	AQPSupportHologram* const pole = GetStandingSupport(GetActiveEnd());
	const bool hasPole = pole && !pole->IsDisabled();
	switch (mBuildStep)
	{
	case ESplineHologramBuildStep::SHBS_FindStart:
	case ESplineHologramBuildStep::SHBS_AdjustStartingPole:
		if (!GetSnappedConnection(0) && hasPole && !pole->DoMultiStepPlacement(isInputFromARelease))
		{
			mBuildStep = ESplineHologramBuildStep::SHBS_AdjustStartingPole;
			return false;
		}
		mBuildStep = ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding;
		KeepAimOfStart();
		OnStartPlaced();
		return false;
	case ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding:
		if (IsEndHeld(1))
		{
			return true;
		}
		if (isInputFromARelease)
		{
			return false;
		}
		if (hasPole)
		{
			const bool isFinished = pole->DoMultiStepPlacement(false);
			mBuildStep = isFinished ? mBuildStep : ESplineHologramBuildStep::SHBS_AdjustPole;
			return isFinished;
		}
		if (AQPBuildableHologram* const support = FindSupport(1))
		{
			return support->DoMultiStepPlacement(false);
		}
		return false;
	case ESplineHologramBuildStep::SHBS_AdjustPole:
		if (CanConstruct())
		{
			return !pole || pole->DoMultiStepPlacement(isInputFromARelease);
		}
		// The belt or pipe is invalid, so the player has to choose another location for the pole.
		ResetEndSupport();
		mBuildStep = ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding;
	}
	return false;
}

bool AQPSupportedSplineHologram::CanTakeNextBuildStep() const
{
	// Accepts an invalid belt or pipe, because the player can still change the pole's height. IsStillAimedAtStart detects accidental double
	// clicks.
	const AQPSupportHologram* const pole = GetStandingSupport(1);
	return (!IsPlacingStart() && pole && !pole->IsDisabled() && (!IsChoosingPlace() || !IsStillAimedAtStart())) ||
		   Super::CanTakeNextBuildStep();
}

void AQPSupportedSplineHologram::ReplaceHologram(AQPHologram* hologram, bool takeOverTransform)
{
	Super::ReplaceHologram(hologram, takeOverTransform);
	const AQPSupportedSplineHologram* const other = Cast<AQPSupportedSplineHologram>(hologram);
	if (!other || UQPBlueprintFunctionLibrary::FindNativeClass(other->GetClass()) !=
					  UQPBlueprintFunctionLibrary::FindNativeClass(GetClass()))
	{
		return;
	}
	mBuildStep = other->mBuildStep;
	SetIsChanged(other->IsChanged());
	// Lightweight buildings have actors only near the preview, and the support at the start needs the actor of its wall or ceiling.
	SetActorLocation(other->GetActorLocation());
	for (const int32 end : {0, 1})
	{
		for (AQPBuildableHologram* const support : GetSupports(end))
		{
			if (AQPHologram* const counterpart = other->FindChildHologramByName(support->GetNameWithinParentHologram()))
			{
				support->ReplaceHologram(counterpart, true);
				support->SetDisabled(counterpart->IsDisabled());
			}
		}
		GetEndComponent(end)->SetWorldTransform(other->GetEndComponent(end)->GetComponentTransform());
	}
}

// Message with which a client requests the construction

void AQPSupportedSplineHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	// Sets the last build step, because only finished previews are sent. All checks for finished previews then apply.
	mBuildStep = ESplineHologramBuildStep::SHBS_AdjustPole;
	const AActor* const line = GetUpgradedActor();
	if (line && CanTakePlaceOf(line))
	{
		TakeShapeOf(line);
		TakeConnectionsOf(line);
	}
	else
	{
		SetUpgradedLine(nullptr);
		for (const int32 end : {0, 1})
		{
			const UQPConnectionComponent* const partner = GetSnappedConnection(end);
			if (partner && !IsPartnerAt(partner, GetEndComponent(end)->GetComponentLocation(), GetReachOfEnd(end)))
			{
				ForgetSnapped(end);
			}
		}
	}
}

// Placement checks

void AQPSupportedSplineHologram::CheckValidPlacement()
{
	if (!TakeNewPartners())
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
	Super::CheckValidPlacement();
}

void AQPSupportedSplineHologram::CheckEnds(TSubclassOf<UQPConstructDisqualifier> startIsMissing)
{
	if (IsEndLoose(0) && mBuildStep == ESplineHologramBuildStep::SHBS_FindStart)
	{
		AddConstructDisqualifier(startIsMissing);
	}
	else if (IsEndLoose(0) || (IsEndLoose(1) && !IsPlacingStart()) || IsEndLost(0) || IsEndLost(1))
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
}

float AQPSupportedSplineHologram::GetChordLength() const
{
	check(mSplineData.Num() >= 2);
	float length = 0.f;
	for (int32 index = 1; index < mSplineData.Num(); ++index)
	{
		length += float(FVector::Dist(mSplineData[index - 1].Location, mSplineData[index].Location));
	}
	return length;
}

bool AQPSupportedSplineHologram::IsConnectionSnapped(bool lastConnection) const
{
	return GetSnappedConnection(lastConnection ? 1 : 0) != nullptr;
}

void AQPSupportedSplineHologram::GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const
{
	Super::GetIgnoredClearanceActors(ignoredActors);
	for (const int32 end : {0, 1})
	{
		if (const UQPConnectionComponent* const connection = GetSnappedConnection(end))
		{
			ignoredActors.AddUnique(connection->GetOwner());
		}
		// A belt that a wall bracket holds ends in the middle of the wall.
		const FVector place = GetEndComponent(end)->GetComponentLocation();
		for (AActor* const actor : FindActorsWithClearance(GetWorld(), place, FQuat::Identity, FVector::OneVector))
		{
			if (actor->IsA<AQPBuildableWall>())
			{
				ignoredActors.AddUnique(actor);
			}
		}
	}
}

void AQPSupportedSplineHologram::CheckBlueprintCommingling()
{
	Super::CheckBlueprintCommingling();
	CheckEndsInSameDesigner(GetEndComponent(0), GetEndComponent(1));
}
