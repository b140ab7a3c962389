#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameInstance.h"

#include "AssetRegistry/IAssetRegistry.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Camera/PlayerCameraManager.h"
#include "Components/MeshComponent.h"
#include "Engine/BlueprintGeneratedClass.h"
#include "Engine/Engine.h"
#include "Engine/Level.h"
#include "Engine/LevelStreaming.h"
#include "Engine/OverlapResult.h"
#include "Engine/SCS_Node.h"
#include "Engine/SimpleConstructionScript.h"
#include "Engine/World.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/GameStateBase.h"
#include "GameFramework/InputMode.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerState.h"
#include "Kismet/GameplayStatics.h"
#include "NiagaraComponent.h"
#include "NiagaraFunctionLibrary.h"
#include "NiagaraSystem.h"
#include "Particles/ParticleSystem.h"
#include "Particles/ParticleSystemComponent.h"
#include "Player/QPPlayerController.h"
#include "Saving/QPSaveHeaderWrapper.h"
#include "VarnholtLog.h"

static UWorld* GetWorldOf(const UObject* context)
{
	return IsValid(context) ? GEngine->GetWorldFromContextObject(context, EGetWorldErrorMode::ReturnNull) : nullptr;
}

// Actors

void UQPBlueprintFunctionLibrary::GetActorsInRadius(
	UObject* WorldContextObject, FVector inLocation, float inRadius, TSubclassOf<AActor> inActorClass, TArray<AActor*>& result)
{
	const UWorld* const world = GetWorldOf(WorldContextObject);
	if (!world || !inActorClass)
	{
		return;
	}
	TArray<FOverlapResult> overlaps;
	world->OverlapMultiByObjectType(overlaps, inLocation, FQuat::Identity,
		FCollisionObjectQueryParams(FCollisionObjectQueryParams::AllObjects), FCollisionShape::MakeSphere(inRadius));
	TSet<AActor*> found;
	for (const FOverlapResult& overlap : overlaps)
	{
		AActor* const actor = overlap.GetActor();
		bool isKnown = false;
		if (actor && actor->IsA(inActorClass))
		{
			found.Add(actor, &isKnown);
			if (!isKnown)
			{
				result.Add(actor);
			}
		}
	}
}

float UQPBlueprintFunctionLibrary::FindClosestPlayerSq(AActor* source)
{
	// Square of 2^43 cm, which is longer than any distance in a world. Returned if there is no player.
	float closest = 7.7371252e25f;
	if (IsValid(source) && source->GetWorld())
	{
		for (FConstPlayerControllerIterator it = source->GetWorld()->GetPlayerControllerIterator(); it; ++it)
		{
			if (const APlayerController* const player = it->Get())
			{
				FVector location;
				FRotator rotation;
				player->GetPlayerViewPoint(location, rotation);
				closest = FMath::Min(closest, float(FVector::DistSquared(location, source->GetActorLocation())));
			}
		}
	}
	return closest;
}

AActor* UQPBlueprintFunctionLibrary::GetOuterActor(const UObject* obj)
{
	check(obj);
	return obj->GetTypedOuter<AActor>();
}

bool UQPBlueprintFunctionLibrary::HasActorBegunPlay(AActor* InActor)
{
	return InActor && InActor->HasActorBegunPlay();
}

bool UQPBlueprintFunctionLibrary::IsInAlwaysLoadedLevel(AActor* actor)
{
	const UWorld* const world = IsValid(actor) ? actor->GetWorld() : nullptr;
	const ULevel* const level = world ? actor->GetLevel() : nullptr;
	if (!level || level == world->PersistentLevel)
	{
		return level != nullptr;
	}
	const TObjectPtr<ULevelStreaming>* const streaming = world->GetStreamingLevels().FindByPredicate(
		[level](const ULevelStreaming* candidate) { return candidate && candidate->GetLoadedLevel() == level; });
	return streaming && (*streaming)->ShouldBeAlwaysLoaded();
}

// Components

void UQPBlueprintFunctionLibrary::GetAllComponentsInClass(TSubclassOf<AActor> actorClass,
	TSubclassOf<UActorComponent> componentClass, TArray<UActorComponent*>& out_components,
	TMap<USceneComponent*, FQPComponentParentAttachmentInfo>& out_parents)
{
	if (!IsValid(actorClass.Get()) || !componentClass)
	{
		return;
	}
	// Scene components that C++ constructors have created, by name
	TMap<FName, USceneComponent*> native;
	for (UActorComponent* const component : actorClass.GetDefaultObject()->GetComponents())
	{
		if (USceneComponent* const scene = Cast<USceneComponent>(component))
		{
			native.Add(scene->GetFName(), scene);
			out_parents.Add(scene, {scene->GetAttachParent(), scene->GetAttachSocketName()});
		}
		if (component->IsA(componentClass))
		{
			out_components.Add(component);
		}
	}

	// Base classes come first, as in actors.
	TArray<const UBlueprintGeneratedClass*> hierarchy;
	UBlueprintGeneratedClass::GetGeneratedClassesHierarchy(actorClass, hierarchy);
	TArray<TPair<UActorComponent*, const USCS_Node*>> added;
	TMap<TPair<FName, FName>, USceneComponent*> scenes;
	TSet<const USCS_Node*> children;
	for (int32 index = hierarchy.Num() - 1; index >= 0; --index)
	{
		const UBlueprintGeneratedClass* const type = hierarchy[index];
		if (!type->SimpleConstructionScript)
		{
			continue;
		}
		for (const TObjectPtr<USCS_Node>& node : type->SimpleConstructionScript->GetAllNodes())
		{
			if (UActorComponent* const component = node->GetActualComponentTemplate(hierarchy[0]))
			{
				added.Emplace(component, node.Get());
				if (USceneComponent* const scene = Cast<USceneComponent>(component))
				{
					scenes.Add({type->GetFName(), node->GetVariableName()}, scene);
				}
				for (const TObjectPtr<USCS_Node>& child : node->GetChildNodes())
				{
					children.Add(child.Get());
				}
			}
		}
	}
	for (const auto& [component, node] : added)
	{
		if (component->IsA(componentClass))
		{
			out_components.Add(component);
		}
		USceneComponent* const scene = Cast<USceneComponent>(component);
		const FName parent = node->ParentComponentOrVariableName;
		if (scene && !parent.IsNone() && !children.Contains(node))
		{
			out_parents.Add(
				scene, {node->bIsParentComponentNative ? native.FindRef(parent)
													   : scenes.FindRef({node->ParentComponentOwnerClassName, parent}),
						   node->AttachToName});
		}
	}
}

FTransform UQPBlueprintFunctionLibrary::GetTransformInActors(TSubclassOf<AActor> actorClass, USceneComponent* component)
{
	TArray<UActorComponent*> components;
	TMap<USceneComponent*, FQPComponentParentAttachmentInfo> parents;
	GetAllComponentsInClass(actorClass, USceneComponent::StaticClass(), components, parents);
	// Adds the components that are attached to another component of the same content class. GetAllComponentsInClass leaves them out.
	TArray<const UBlueprintGeneratedClass*> hierarchy;
	UBlueprintGeneratedClass::GetGeneratedClassesHierarchy(actorClass, hierarchy);
	for (const UBlueprintGeneratedClass* const type : hierarchy)
	{
		const USimpleConstructionScript* const script = type->SimpleConstructionScript;
		for (const USCS_Node* const node : script ? script->GetAllNodes() : TArray<TObjectPtr<USCS_Node>>())
		{
			for (const USCS_Node* const child : node->GetChildNodes())
			{
				parents.Add(Cast<USceneComponent>(child->GetActualComponentTemplate(hierarchy[0])),
					{Cast<USceneComponent>(node->GetActualComponentTemplate(hierarchy[0])), child->AttachToName});
			}
		}
	}
	FTransform place = component->GetRelativeTransform();
	for (FQPComponentParentAttachmentInfo parent = parents.FindRef(component); parent.ParentComponent;
		 parent = parents.FindRef(parent.ParentComponent))
	{
		place *= parent.ParentComponent->GetSocketTransform(parent.AttachToSocketName, RTS_Component) *
				 parent.ParentComponent->GetRelativeTransform();
	}
	return place;
}

void UQPBlueprintFunctionLibrary::GetAllMeshComponentsInClass(
	TSubclassOf<AActor> inClass, TArray<UMeshComponent*>& out_components)
{
	TArray<UActorComponent*> components;
	TMap<USceneComponent*, FQPComponentParentAttachmentInfo> parents;
	GetAllComponentsInClass(inClass, UMeshComponent::StaticClass(), components, parents);
	for (UActorComponent* const component : components)
	{
		out_components.Add(CastChecked<UMeshComponent>(component));
	}
}

UClass* UQPBlueprintFunctionLibrary::FindNativeClass(UClass* type)
{
	while (type && !type->IsNative())
	{
		type = type->GetSuperClass();
	}
	return type;
}

// Players

TArray<AQPPlayerController*> UQPBlueprintFunctionLibrary::GetAllPlayerControllersInSession(UObject* worldContextObject)
{
	TArray<AQPPlayerController*> players;
	const UWorld* const world = GetWorldOf(worldContextObject);
	if (const AGameStateBase* const gameState = world ? world->GetGameState() : nullptr)
	{
		for (const APlayerState* const state : gameState->PlayerArray)
		{
			if (AQPPlayerController* const player = state ? Cast<AQPPlayerController>(state->GetPlayerController()) : nullptr)
			{
				players.Add(player);
			}
		}
	}
	return players;
}

AQPPlayerController* UQPBlueprintFunctionLibrary::GetLocalPlayerController(const UObject* worldContextObject)
{
	if (const UWorld* const world = GetWorldOf(worldContextObject))
	{
		for (FConstPlayerControllerIterator it = world->GetPlayerControllerIterator(); it; ++it)
		{
			if (it->Get() && it->Get()->IsLocalController())
			{
				return Cast<AQPPlayerController>(it->Get());
			}
		}
	}
	return nullptr;
}

void UQPBlueprintFunctionLibrary::NotifyKeyHintsChanged(UObject* WorldContextObject)
{
	const UWorld* const world = GEngine->GetWorldFromContextObject(WorldContextObject, EGetWorldErrorMode::ReturnNull);
	if (const UQPGameInstance* const game = world ? world->GetGameInstance<UQPGameInstance>() : nullptr)
	{
		game->mOnKeyHintsChanged.Broadcast();
	}
}

void UQPBlueprintFunctionLibrary::SendLocalPlayerToMainMenu(UWorld* world)
{
	if (!world)
	{
		UE_LOG(LogGame, Log, TEXT("SendLocalPlayerToMainMenu: Provided null world"));
		return;
	}
	if (APlayerController* const player = world->GetFirstPlayerController())
	{
		TravelToMainMenu(player);
	}
}

void UQPBlueprintFunctionLibrary::TravelToMainMenu(APlayerController* playerController)
{
	if (!playerController)
	{
		UE_LOG(LogGame, Log, TEXT("SendToMainMenu: Null player controller supplied"));
		return;
	}
	if (AGameModeBase* const gameMode = playerController->GetWorld()->GetAuthGameMode())
	{
		gameMode->ReturnToMainMenuHost();
	}
	else
	{
		playerController->ClientReturnToMainMenuWithTextReason(FText());
	}
	playerController->SetInputMode(FInputModeGameOnly());
}

UQPGameInstance* UQPBlueprintFunctionLibrary::GetQPGameInstance(UObject* worldContext)
{
	const UWorld* const world = GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::LogAndReturnNull);
	return world ? world->GetGameInstance<UQPGameInstance>() : nullptr;
}

bool UQPBlueprintFunctionLibrary::IsLocallyHumanControlled(APawn* pawn)
{
	return IsValid(pawn) && pawn->IsLocallyControlled() && pawn->GetController<APlayerController>();
}

// Locations

static bool IsBase(const UWorld& world, const FVector& location, float distance, const TArray<FOverlapResult>& results)
{
	const int32 needed = AQPBuildableSubsystem::Get(&world)->GetNumFactoriesNeededForCloseCheck();
	TSet<AQPBuildable*> seen;
	int32 count = 0;
	for (const FOverlapResult& result : results)
	{
		AQPBuildable* const buildable = Cast<AQPBuildable>(result.GetActor());
		bool isKnown = false;
		if (!IsValid(buildable) || (seen.Add(buildable, &isKnown), isKnown))
		{
			continue;
		}
		const float gap = float(FVector::DistSquared(buildable->GetActorLocation(), location) -
								buildable->GetCachedBounds().GetExtent().SizeSquared());
		if (gap < distance * distance)
		{
			count += buildable->ShouldBeConsideredForBase();
			if (count >= needed)
			{
				return true;
			}
		}
	}
	return false;
}

static const AQPBuildableSubsystem* FindBuildings(const UWorld* world)
{
	if (!world)
	{
		UE_LOG(LogGame, Warning, TEXT("Invalid world context passed to IsLocationNearABase"));
		return nullptr;
	}
	const AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(world);
	if (!buildings)
	{
		UE_LOG(LogGame, Warning, TEXT("No buildable subsystem available in IsLocationNearABase"));
	}
	return buildings;
}

bool UQPBlueprintFunctionLibrary::IsLocationNearABase(UObject* worldContext, FVector inLocation, float closeDistance)
{
	const UWorld* const world = GetWorldOf(worldContext);
	const AQPBuildableSubsystem* const buildings = FindBuildings(world);
	if (!buildings)
	{
		return false;
	}
	const float distance = closeDistance > 0.f ? closeDistance : buildings->GetDistanceConsideredClose();
	TArray<FOverlapResult> results;
	world->OverlapMultiByChannel(results, inLocation, FQuat::Identity, ECC_WorldStatic, FCollisionShape::MakeSphere(distance));
	return IsBase(*world, inLocation, distance, results);
}

bool UQPBlueprintFunctionLibrary::IsLocationNearABaseFromResult(
	UObject* worldContext, FVector inLocation, float closeDistance, const TArray<FOverlapResult>& results)
{
	const UWorld* const world = GetWorldOf(worldContext);
	const AQPBuildableSubsystem* const buildings = FindBuildings(world);
	return buildings &&
		   IsBase(*world, inLocation, closeDistance > 0.f ? closeDistance : buildings->GetDistanceConsideredClose(), results);
}

bool UQPBlueprintFunctionLibrary::TryConvertShortMapNameToTopLevelAssetPath(
	const FString& shortMapName, FTopLevelAssetPath& out_path)
{
	FString package = shortMapName;
	if (!GEngine->MakeSureMapNameIsValid(package))
	{
		UE_LOG(LogGame, Error, TEXT("Failed to resolve map name '%s' to a valid Package Name."), *shortMapName);
		return false;
	}
	TArray<FAssetData> assets;
	IAssetRegistry::GetChecked().GetAssetsByPackageName(FName(*package), assets);
	const FAssetData* const map = assets.FindByPredicate(
		[](const FAssetData& asset) { return asset.AssetClassPath == UWorld::StaticClass()->GetClassPathName(); });
	if (!map)
	{
		UE_LOG(LogGame, Error,
			TEXT("Failed to find World Asset inside of the Package '%s'. Make sure that provided Package Name is actually a Map "
				 "asset."),
			*package);
		return false;
	}
	out_path = FTopLevelAssetPath(map->PackageName, map->AssetName);
	return true;
}

// Wrapper objects for lists in the UI

UObject* UQPBlueprintFunctionLibrary::Conv_SaveHeaderToObject(const FSaveHeader& saveHeader)
{
	UQPSaveHeaderWrapper* const wrapper = NewObject<UQPSaveHeaderWrapper>();
	wrapper->SaveHeader = saveHeader;
	return wrapper;
}

UObject* UQPBlueprintFunctionLibrary::Conv_SessionSaveStructToObject(const FSessionSaveStruct& sessionSaveStruct)
{
	UQPSessionSaveStructWrapper* const wrapper = NewObject<UQPSessionSaveStructWrapper>();
	wrapper->SessionSaveStruct = sessionSaveStruct;
	return wrapper;
}

// Effects and rendering

bool UQPBlueprintFunctionLibrary::ImpactEffectIsWithinDistance(
	UObject* worldContext, APawn* instigator, FVector spawnLocation, float visibleCullDistance)
{
	if (instigator && instigator->IsLocallyControlled() && Cast<APlayerController>(instigator->GetController()))
	{
		return true;
	}
	const UWorld* const world = GetWorldOf(worldContext);
	if (!world)
	{
		return false;
	}
	for (FConstPlayerControllerIterator it = world->GetPlayerControllerIterator(); it; ++it)
	{
		if (it->Get() && it->Get()->IsLocalController())
		{
			FVector eyes;
			FRotator rotation;
			it->Get()->GetPlayerViewPoint(eyes, rotation);
			if (FVector::DistSquared(eyes, spawnLocation) < FMath::Square(double(visibleCullDistance)))
			{
				return true;
			}
		}
	}
	return false;
}

bool UQPBlueprintFunctionLibrary::ImpactEffectIsRelevant(UObject* worldContext, APawn* instigator, FVector spawnLocation,
	float visibleCullDistance, float alwaysSuccessDistance, bool skipLOSCheck)
{
	if (instigator && instigator->IsLocallyControlled() && Cast<APlayerController>(instigator->GetController()))
	{
		return true;
	}
	const UWorld* const world = GetWorldOf(worldContext);
	if (!world)
	{
		return false;
	}
	struct FView
	{
		const APlayerController* Player;
		FVector Location;
		FRotator Rotation;
	};
	TArray<FView, TInlineAllocator<2>> views;
	const double cull = FMath::Square(double(visibleCullDistance));
	double nearest = 2 * cull;
	for (FConstPlayerControllerIterator it = world->GetPlayerControllerIterator(); it; ++it)
	{
		if (it->Get() && it->Get()->IsLocalController())
		{
			FView& view = views.Emplace_GetRef();
			view.Player = it->Get();
			view.Player->GetPlayerViewPoint(view.Location, view.Rotation);
			nearest = FMath::Min(nearest, FVector::DistSquared(view.Location, spawnLocation));
		}
	}
	if (nearest > cull || nearest < FMath::Square(double(alwaysSuccessDistance)))
	{
		return nearest <= cull;
	}
	for (const FView& view : views)
	{
		const float fieldOfView = view.Player->PlayerCameraManager ? view.Player->PlayerCameraManager->GetFOVAngle() : 90.f;
		const FVector direction = (spawnLocation - view.Location).GetSafeNormal();
		if ((view.Rotation.Vector() | direction) > FMath::Cos(FMath::DegreesToRadians(fieldOfView) - 0.1f))
		{
			FCollisionQueryParams parameters;
			parameters.AddIgnoredActor(view.Player->GetPawn());
			if (skipLOSCheck || !world->LineTraceTestByChannel(spawnLocation, view.Location, ECC_Camera, parameters))
			{
				return true;
			}
		}
	}
	return false;
}

UFXSystemComponent* UQPBlueprintFunctionLibrary::SpawnParticleSystemAtLocationFromFXSystem(
	UObject* WorldContext, UFXSystemAsset* Asset, FVector Location, FRotator Rotation, FVector Scale)
{
	if (UNiagaraSystem* const system = Cast<UNiagaraSystem>(Asset))
	{
		return UNiagaraFunctionLibrary::SpawnSystemAtLocation(WorldContext, system, Location, Rotation, Scale);
	}
	UParticleSystem* const older = Cast<UParticleSystem>(Asset);
	return older ? UGameplayStatics::SpawnEmitterAtLocation(WorldContext, older, Location, Rotation, Scale) : nullptr;
}

void UQPBlueprintFunctionLibrary::OccludeOutlineByActor(AActor* actor, bool occlude)
{
	if (actor)
	{
		actor->ForEachComponent<UPrimitiveComponent>(
			false, [occlude](UPrimitiveComponent* component) { OccludeOutlineByComponent(component, occlude); });
	}
}

void UQPBlueprintFunctionLibrary::OccludeOutlineByComponent(UPrimitiveComponent* comp, bool occlude)
{
	if (comp)
	{
		comp->SetRenderCustomDepth(occlude);
		comp->SetCustomDepthStencilValue(occlude ? 1 : 0);
	}
}

bool UQPBlueprintFunctionLibrary::IsUsingController(const UObject* worldContext)
{
	const UWorld* const world = worldContext ? worldContext->GetWorld() : nullptr;
	const UQPGameInstance* const game = world ? world->GetGameInstance<UQPGameInstance>() : nullptr;
	return game && world->GetNetMode() != NM_DedicatedServer && game->GetActiveInputDeviceType() == EInputDeviceType::Gamepad;
}
