#pragma once

#include "Interface/QPOutlineColor.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "Math/Rotator.h"
#include "Math/Vector.h"
#include "Templates/SubclassOf.h"
#include "QPBlueprintFunctionLibrary.generated.h"

class AActor;
class APawn;
class AQPPlayerController;
class UActorComponent;
class UFXSystemAsset;
class UFXSystemComponent;
class UMeshComponent;
class UPrimitiveComponent;
class UQPSignificanceManager;
class USceneComponent;
struct FFactoryCustomizationData;
struct FFactorySkinComponentGroup;
struct FOverlapResult;
struct FSaveHeader;
struct FSessionSaveStruct;
struct FTopLevelAssetPath;

/** Where a component of an actor class hangs. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPComponentParentAttachmentInfo
{
	GENERATED_BODY()

	/** Null for the root. */
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<USceneComponent> ParentComponent;
	UPROPERTY(BlueprintReadOnly)
	FName AttachToSocketName;
};

/**
 * Questions about the world that scripts and code ask everywhere. Game thread.
 *
 * Without a world, or for null, the answer is null, empty or false.
 */
UCLASS()
class VARNHOLT_API UQPBlueprintFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	// Actors.

	/** Those whose collision reaches into the sphere, each once. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "WorldContextObject"))
	static void GetActorsInRadius(UObject* WorldContextObject, FVector inLocation, float inRadius,
		TSubclassOf<AActor> inActorClass, TArray<AActor*>& result);
	/** Squared, to where players look from; 2^86 without players. */
	UFUNCTION(BlueprintPure)
	static float FindClosestPlayerSq(AActor* source);
	/** The actor that an object belongs to. */
	UFUNCTION(BlueprintPure)
	static AActor* GetOuterActor(const UObject* obj);
	/** Only when it is done with it. */
	UFUNCTION(BlueprintPure)
	static bool HasActorBegunPlay(AActor* InActor);
	UFUNCTION(BlueprintPure)
	static bool IsInAlwaysLoadedLevel(AActor* actor);

	// Components that actors of a class will have, read without spawning one. Results are added to what is there.

	UFUNCTION(BlueprintCallable)
	static void GetAllComponentsInClass(TSubclassOf<AActor> actorClass, TSubclassOf<UActorComponent> componentClass,
		TArray<UActorComponent*>& out_components, TMap<USceneComponent*, FQPComponentParentAttachmentInfo>& out_parents);
	UFUNCTION(BlueprintCallable)
	static void GetAllMeshComponentsInClass(TSubclassOf<AActor> inClass, TArray<UMeshComponent*>& out_components);

	/** The class without what content adds to it. */
	static const UClass* FindNativeClass(const UClass* type);

	// Players.

	/** On a client there is only its own. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContextObject"))
	static TArray<AQPPlayerController*> GetAllPlayerControllersInSession(UObject* worldContextObject);
	static AQPPlayerController* GetLocalPlayerController(const UObject* worldContextObject);
	/** A host ends the game for everybody, others leave it. */
	static void SendLocalPlayerToMainMenu(UWorld* world);

	// Places.

	/** Whether enough buildings stand around a place. A distance of 0 takes the one that the buildings' settings name. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static bool IsLocationNearABase(UObject* worldContext, FVector inLocation, float closeDistance);
	/** The same with buildings that were found already. */
	static bool IsLocationNearABaseFromResult(
		UObject* worldContext, FVector inLocation, float closeDistance, const TArray<FOverlapResult>& results);
	/** A short map name becomes the path of its world. */
	static bool TryConvertShortMapNameToTopLevelAssetPath(const FString& shortMapName, FTopLevelAssetPath& out_path);

	// Saves, for lists that hold objects.

	UFUNCTION(BlueprintPure)
	static UObject* Conv_SaveHeaderToObject(const FSaveHeader& saveHeader);
	UFUNCTION(BlueprintPure)
	static UObject* Conv_SessionSaveStructToObject(const FSessionSaveStruct& sessionSaveStruct);

	// What players see.

	/** Whether an impact is worth showing to anybody at this machine. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static bool ImpactEffectIsRelevant(UObject* worldContext, APawn* instigator, FVector spawnLocation, float visibleCullDistance,
		float alwaysSuccessDistance, bool skipLOSCheck);
	/** The same for what need not be seen. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static bool ImpactEffectIsWithinDistance(
		UObject* worldContext, APawn* instigator, FVector spawnLocation, float visibleCullDistance);
	/** Of either kind; the component destroys itself at its end. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "WorldContext"))
	static UFXSystemComponent* SpawnParticleSystemAtLocationFromFXSystem(
		UObject* WorldContext, UFXSystemAsset* Asset, FVector Location, FRotator Rotation, FVector Scale);
	/** For screens that tell keys: what these do has changed, although the focus has not. */
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "WorldContextObject"))
	static void NotifyKeyHintsChanged(UObject* WorldContextObject);
	/** Hides outlines that lie behind it. */
	UFUNCTION(BlueprintCallable)
	static void OccludeOutlineByActor(AActor* actor, bool occlude);
	UFUNCTION(BlueprintCallable)
	static void OccludeOutlineByComponent(UPrimitiveComponent* comp, bool occlude);

	/** The tag of components on which nobody is hurt by a fall. */
	UFUNCTION(BlueprintPure)
	static FName GetComponentFlagSoftLanding() { return TEXT("SoftLanding"); }
	/** There is no such camera in a game. */
	UFUNCTION(BlueprintPure)
	static FVector GetEditorCameraLocation() { return FVector::ZeroVector; }

	// Significance (QPSignificanceFunctions.cpp). Objects have IQPSignificanceInterface; others are left alone.

	/** Null for a world without one. */
	static UQPSignificanceManager* GetSignificanceManager(const UWorld* world);
	/** Tells an object that never moves when players come near and leave. */
	UFUNCTION(BlueprintCallable)
	static void AddStaticSignificance(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveStaticSignificance(UObject* worldContext, UObject* object);

	// For one that moves, by its kind. Where nobody ranks objects, it is significant at once and stays so.

	UFUNCTION(BlueprintCallable)
	static void AddAudioVolumeToSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void AddGenericTickObjectToSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void AddConveyorBeltToSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void AddFactoryObjectToSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void AddAmbientSoundSplineToSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void AddTrainToSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void AddPipelineToSignificanceManager(UObject* worldContext, UObject* object);
	/** The distance is for objects without a range of their own. */
	UFUNCTION(BlueprintCallable)
	static void AddGainSignificanceObjectToSignificanceManager(UObject* worldContext, UObject* object, float desiredDistance);

	// All of these do the same. No loss is told.

	UFUNCTION(BlueprintCallable)
	static void RemoveFromSignificanceManagerGeneric(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveAudioVolumeFromSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveGenericTickObjectFromSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveConveyorBeltFromSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveFactoryObjectFromSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveAmbientSoundSplineFromSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveTrainFromSignificanceManager(UObject* worldContext, UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveGainSignificanceObjectFromSignificanceManager(UObject* worldContext, UObject* object);

	/** Tells an object when it is near any player of the session, as the server sees it. */
	UFUNCTION(BlueprintCallable)
	static void AddToServerSideSignificanceOctTree(UObject* object);
	UFUNCTION(BlueprintCallable)
	static void RemoveFromServerSideSignificanceOctTree(UObject* object);

	// Customization (QPCustomizationFunctions.cpp).

	/** Hands colours, pattern, material and finish to all meshes and instances of the actor, or to its one mesh. */
	static void ApplyCustomizationPrimitiveData(
		AActor* actor, const FFactoryCustomizationData& customizationData, int32 colorSlot, UMeshComponent* mesh = nullptr);
	/** The colours of what nobody has painted yet. */
	UFUNCTION(BlueprintCallable)
	static void ApplyDefaultColorPrimitiveData(AActor* actor);
	/** Meshes go by their names. */
	static void ApplySkinDataToMeshArray(const TArray<UMeshComponent*>& meshes, const FFactorySkinComponentGroup& skinData);

	/** Whether the person at this machine plays with a gamepad now. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static bool IsUsingController(const UObject* worldContext);

	// Outlines (QPOutlineFunctions.cpp).

	UFUNCTION(BlueprintCallable)
	static void ShowOutline(UPrimitiveComponent* comp, EOutlineColor color);
	UFUNCTION(BlueprintCallable)
	static void HideOutline(UPrimitiveComponent* comp);
};
