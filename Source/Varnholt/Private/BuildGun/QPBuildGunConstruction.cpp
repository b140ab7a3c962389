#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintHologram.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSparseDataObject.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SplineComponent.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Decor/QPBuildableFoundation.h"
#include "Engine/NetConnection.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameplayEvents.h"
#include "Holograms/Logistics/QPSplineHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPHologramHelpers.h"
#include "Inventory/QPInventoryComponent.h"
#include "Online/QPChatManager.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Player/QPPlayerControllerBase.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "SignalrySubsystem.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "UObject/CoreNet.h"
#include "VarnholtLog.h"

// Construction on the server. Uses the state of the player's preview, but checks it again.

/** Maximum distance between two buildings that count as being at the same place, in cm */
static constexpr double SamePlace = 100.;

/**
 * Returns true if the preview and its children are within reach. Must be checked, because the client sends the locations. A preview that
 * replaces a building only needs some part of that building within reach: a long belt may begin far away from the player.
 */
static bool CouldReach(const AQPBuildGun& gun, const AQPHologram& preview)
{
	const AActor* const replaced = preview.GetUpgradedActor();
	const FVector place = preview.GetActorLocation();
	const bool isAtReplaced = replaced && place.Equals(replaced->GetActorLocation(), SamePlace);
	const TArray<AQPHologram*> children = preview.GetHologramChildren();
	return (!replaced || gun.CouldReach(*replaced)) && (isAtReplaced || gun.CouldReach(FBox(place, place))) &&
		   !children.ContainsByPredicate(
			   [&gun](const AQPHologram* child) { return IsValid(child) && !child->IsDisabled() && !CouldReach(gun, *child); });
}

/**
 * Tells the player why the server refuses a preview that could be built on the player's computer. Usually, another player has built or
 * dismantled something in the meantime.
 */
static void TellRefusal(
	const AQPCharacterPlayer& builder, const AQPHologram& preview, TArray<TSubclassOf<UQPConstructDisqualifier>> reasons)
{
	reasons.RemoveAll([](const TSubclassOf<UQPConstructDisqualifier>& reason)
		{ return UQPConstructDisqualifier::GetIsSoftDisqualifier(reason); });
	// The last reason is the most specific one.
	const TSubclassOf<UQPConstructDisqualifier> reason =
		reasons.IsEmpty() ? UQPCDInvalidPlacement::StaticClass() : reasons.Last().Get();
	const FText notice = FText::Format(FText::FromStringTable(TEXT("Menus_UI"), TEXT("Players/Messages/NotBuilt")),
		UQPRecipe::GetRecipeName(preview.GetRecipe()), UQPConstructDisqualifier::GetDisqualifyingText(reason));
	AQPChatManager::TellPlayer(builder.GetController(), notice.ToString());
}

// EvenDead, because clients of dead players must learn that nothing was built. Otherwise, the pending preview would stay.
QP_SERVER_CALL(UQPBuildGunStateBuild, Server_ConstructHologram).EvenDead().WithBuildGun().MaxEntries(1 << 20);
void UQPBuildGunStateBuild::Server_ConstructHologram_Implementation(
	FNetConstructionID clientNetConstructID, const FConstructHologramMessage& data)
{
	AQPBuildGun* const gun = GetBuildGun();
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld());
	const bool mayBuild = IsActive() && gun->GetInstigatorCharacter() && recipes && data.Recipe &&
						  recipes->IsRecipeAvailable(data.Recipe) && UQPRecipe::IsProducedIn(data.Recipe, gun->GetClass()) &&
						  !UQPRecipe::GetProducts(data.Recipe).IsEmpty();
	if (!mayBuild)
	{
		UE_LOG(LogBuildGun, Warning, TEXT("(%d) %s::Server_ConstructHologram, %s may not build '%s' there."),
			int32(gun->GetNetMode()), *GetName(), *GetNameSafe(gun->GetOwner()), *GetNameSafe(data.Recipe.Get()));
		Client_OnBuildableFailedConstruction(clientNetConstructID);
		return;
	}
	if (!IsLocal() && !HasTimeForPreviews())
	{
		UE_LOG(LogBuildGun, Warning, TEXT("(%d) %s::Server_ConstructHologram, %s builds too much at once."),
			int32(gun->GetNetMode()), *GetName(), *GetNameSafe(gun->GetOwner()));
		// Also happens to players who build a blueprint with thousands of parts several times in a row.
		AQPChatManager::TellPlayer(gun->GetInstigatorCharacter()->GetController(),
			FText::FromStringTable(TEXT("Menus_UI"), TEXT("Players/Messages/TooOften")).ToString());
		Client_OnBuildableFailedConstruction(clientNetConstructID);
		return;
	}
	if (!IsValid(mHologram.Get()) || mHologram->GetRecipe() != data.Recipe)
	{
		SetActiveRecipe(nullptr);
		SetActiveRecipe(data.Recipe);
	}
	if (!IsValid(mHologram.Get()))
	{
		Client_OnBuildableFailedConstruction(clientNetConstructID);
		return;
	}
	mHologram->ResetConstructDisqualifiers();
	if (!IsLocal() && !ReadConstructMessage(clientNetConstructID, data))
	{
		return;
	}
	// Uses the building that the server's own preview replaces. `data` may name a building that exists only on the client.
	SetUpgradedActor(mHologram->GetUpgradedActor());
	const bool mayReplace =
		!mUpgradedActor || (IsValid(mUpgradedActor.Get()) && IQPDismantleInterface::Execute_CanDismantle(mUpgradedActor));
	const bool isInReach = IsLocal() || CouldReach(*gun, *mHologram);
	mHologram->ValidatePlacementAndCost(GetInventory());
	const FVector place = mHologram->GetActorLocation();
	const double now = GetWorld()->GetRealTimeSeconds();
	if (mayReplace && isInReach && mHologram->CanConstruct() && ConstructHologram(clientNetConstructID))
	{
		mLastBuiltPlace = place;
		mLastBuiltTime = now;
		RenewHologram();
		return;
	}
	TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
	mHologram->GetConstructDisqualifiers(reasons);
	for (const TSubclassOf<UQPConstructDisqualifier>& reason : reasons)
	{
		UE_LOG(LogBuildGun, Warning, TEXT("(%d) %s failed to construct due to UQPConstructDisqualifier: %s"),
			int32(gun->GetNetMode()), *mHologram->GetName(), *GetNameSafe(reason.Get()));
	}
	UE_LOG(LogBuildGun, Warning, TEXT("(%d) %s::Server_ConstructHologram, failed to construct hologram from construction call."),
		int32(gun->GetNetMode()), *GetName());
	// On a slow connection, players may click twice before the building arrives.
	constexpr double DoubleClickTime = 2.;
	if (now - mLastBuiltTime > DoubleClickTime || !place.Equals(mLastBuiltPlace, SamePlace))
	{
		TellRefusal(*gun->GetInstigatorCharacter(), *mHologram, MoveTemp(reasons));
	}
	SetUpgradedActor(nullptr);
	Client_OnBuildableFailedConstruction(clientNetConstructID);
	// Replaces the preview, because the client has replaced its own, too.
	RenewHologram();
}

bool UQPBuildGunStateBuild::HasTimeForPreviews()
{
	// Limits the previews that a player can send: `Most` at once, then `PerSecond`. Enough for the largest blueprints.
	constexpr double Most = 600.;
	constexpr double PerSecond = 250.;
	const double now = GetWorld()->GetRealTimeSeconds();
	mNumPreviewsLeft = FMath::Min(Most, mNumPreviewsLeft + (now - mPreviewsCountedAt) * PerSecond);
	mPreviewsCountedAt = now;
	return mNumPreviewsLeft > 0.;
}

void UQPBuildGunStateBuild::CountBlueprint()
{
	// Each building of a blueprint counts as a tenth of a preview, because the server creates it about ten times as fast.
	constexpr double PerBuilding = 0.1;
	// Only counts for edited files, which may contain much data for few buildings.
	constexpr double PerMegabyte = 5.;
	const AQPBlueprintHologram* const blueprint = Cast<AQPBlueprintHologram>(mHologram.Get());
	const AQPBlueprintSubsystem* const blueprints = blueprint ? AQPBlueprintSubsystem::Get(GetWorld()) : nullptr;
	if (blueprints)
	{
		mNumPreviewsLeft -=
			blueprint->GetNumBuildings() * PerBuilding + double(blueprints->GetStoredDataSize()) / (1 << 20) * PerMegabyte;
	}
}

bool UQPBuildGunStateBuild::ReadConstructMessage(const FNetConstructionID& id, const FConstructHologramMessage& data)
{
	const AQPBuildGun* const gun = GetBuildGun();
	if (data.HasValidSize())
	{
		FNetBitReader bits(gun->GetPlayersPackageMap(), data.SerializedHologramData.GetData(), data.NumBits);
		FQPPendingConstructionHologramArchive archive(bits, mHologram);
		mHologram->SerializeConstructMessage(archive, id);
		if (!bits.IsError() && !archive.IsError())
		{
			// Long roads consist of hundreds of meshes, which take up several MB. Belts, pipes and tracks never have more than the usual number.
			constexpr int32 UsualMeshes = 50;
			constexpr double PerMesh = 0.5;
			const int32 numMeshes = mHologram->IsA<AQPSplineHologram>() ? mHologram->GetComponents().Num() : 0;
			mNumPreviewsLeft -= FHologramHelpers::CountPreviews(*mHologram) + FMath::Max(numMeshes - UsualMeshes, 0) * PerMesh;
			mHologram->PostConstructMessageDeserialization();
			return true;
		}
	}
	UE_LOG(LogGame, Error, TEXT("Disconnecting player %s as Hologram %s failed to deserialize construction message"),
		*gun->GetInstigatorCharacter()->GetFullName(), *mHologram->GetFullName());
	// Destroyed before the player leaves and puts the build gun away, because the preview may contain impossible values.
	Exchange(mHologram, nullptr)->Destroy();
	if (UNetConnection* const connection = gun->GetNetConnection())
	{
		connection->Close(1, TEXT("Hologram failed to deserialize constrction message"));
	}
	return false;
}

bool UQPBuildGunStateBuild::ConstructHologram(FNetConstructionID id)
{
	AQPBuildGun* const gun = GetBuildGun();
	if (mUpgradedActor)
	{
		IQPDismantleInterface::Execute_PreUpgrade(mUpgradedActor);
	}
	AQPBuildableSubsystem::Get(GetWorld())->GetNewNetConstructionID(id);
	if (const AQPPlayerState* const playerState = GetPlayerState())
	{
		// Set by the server, because the client may have sent the ID of another player.
		id.NetPlayerID = int8(playerState->GetSlotNum());
	}
	// Calculates the cost first. After the construction, GetCost would leave out the parts that were just built.
	const TArray<FItemAmount> cost = mHologram->GetCost(true);
	TArray<AActor*> built;
	AActor* const main = mHologram->Construct(built, id);
	if (!main)
	{
		return false;
	}
	gun->Charge(cost);
	CountBlueprint();
	Client_OnBuildableConstructed(GetDescriptor());
	if (!IsPlacingBlueprint())
	{
		Client_OnRecipeBuilt(mActiveRecipe, mHologram->CanBeZooped() ? built.Num() + 1 : 1);
	}
	else if (mActiveBlueprintDescriptor)
	{
		Client_OnBlueprintConstructed(mActiveBlueprintDescriptor->GetBlueprintNameAsString(), 1);
	}
	FinishUpgrade(main);
	built.Add(main);
	CountBuilt(built);
	TellOfConstruction(built);
	return true;
}

void UQPBuildGunStateBuild::FinishUpgrade(AActor* newActor)
{
	AActor* const old = Exchange(mUpgradedActor, nullptr);
	if (!old)
	{
		return;
	}
	IQPDismantleInterface::Execute_Upgrade(old, newActor);
	TArray<FInventoryStack> refund;
	IQPDismantleInterface::Execute_GetDismantleRefund(old, refund, GetBuildGun()->IsBuildingFree());
	GetBuildGun()->GiveBack(refund);
	TArray<AActor*> going;
	IQPDismantleInterface::Execute_GetChildDismantleActors(old, going);
	going.Insert(old, 0);
	for (AActor* const actor : going)
	{
		if (IsValid(actor) && actor->Implements<UQPDismantleInterface>())
		{
			CountDismantled(actor->GetClass());
			IQPDismantleInterface::Execute_Dismantle(actor);
		}
	}
}

void UQPBuildGunStateBuild::TellOfConstruction(const TArray<AActor*>& built) const
{
	const AQPCharacterPlayer* const character = GetBuildGun()->GetInstigatorCharacter();
	if (!character)
	{
		return;
	}
	const UGameInstance* const game = GetWorld()->GetGameInstance();
	const TArray<APlayerController*> builder = {character->GetController<APlayerController>()};
	int32 floors = 0;
	int32 beltMetres = 0;
	int32 pipeMetres = 0;
	int32 trackMetres = 0;
	for (AActor* const actor : built)
	{
		const AQPBuildable* const buildable = Cast<AQPBuildable>(actor);
		const UQPBuildableSparseDataObject* const data = buildable ? buildable->GetBuildableSparseData() : nullptr;
		if (data)
		{
			USignalrySubsystem::Tell(game, data->mBuildableTag, builder);
		}
		floors += actor->IsA<AQPBuildableFoundation>();
		if (const IQPSplineBuildableInterface* const line = Cast<IQPSplineBuildableInterface>(actor))
		{
			const int32 metres = FMath::RoundToInt(line->GetSplineComponent()->GetSplineLength() / 100);
			beltMetres += actor->IsA<AQPBuildableConveyorBelt>() ? metres : 0;
			pipeMetres += actor->IsA<AQPBuildablePipeline>() ? metres : 0;
			trackMetres += actor->IsA<AQPBuildableRailroadTrack>() ? metres : 0;
		}
	}
	const auto tell = [&](const FGameplayTag& event, int32 amount)
	{
		if (amount > 0)
		{
			USignalrySubsystem::Tell(game, event, builder, FVariant(amount));
		}
	};
	tell(QPGameplayEvents::FoundationPlaced, floors);
	tell(QPGameplayEvents::ConveyorBeltPlaced, beltMetres);
	tell(QPGameplayEvents::PipelinePlaced, pipeMetres);
	tell(QPGameplayEvents::RailroadPlaced, trackMetres);
}

// Notifications for the builder

void UQPBuildGunStateBuild::Client_OnBuildableFailedConstruction_Implementation(FNetConstructionID netConstructionID)
{
	if (AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(GetWorld()))
	{
		buildables->RemovePendingConstructionHologram(netConstructionID);
	}
}

void UQPBuildGunStateBuild::Client_OnBuildableConstructed_Implementation(TSubclassOf<UQPItemDescriptor> descriptor)
{
	if (const AQPPlayerState* const playerState = GetPlayerState())
	{
		playerState->BuildableConstructedDelegate.Broadcast(descriptor);
	}
}

void UQPBuildGunStateBuild::Client_OnBlueprintConstructed_Implementation(const FString& blueprintName, int32 numConstructed)
{
	if (AQPPlayerState* const playerState = GetPlayerState())
	{
		playerState->Native_OnBlueprintConstructed(blueprintName, numConstructed);
	}
}

void UQPBuildGunStateBuild::Client_OnRecipeBuilt_Implementation(TSubclassOf<UQPRecipe> recipe, int32 numConstructed)
{
	if (AQPPlayerState* const playerState = GetPlayerState())
	{
		playerState->Native_OnRecipeConstructed(recipe, numConstructed);
	}
}
