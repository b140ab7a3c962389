#pragma once

#include "Components/SceneComponent.h"
#include "Interface/QPOutlineColor.h"
#include "QPOutlineComponent.generated.h"

class AQPCharacterPlayer;
class UInstancedStaticMeshComponent;
class UStaticMeshComponent;
struct FInstanceData;

USTRUCT()
struct VARNHOLT_API FActorOutlineState
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<AActor> Actor;
	/** Temporary meshes that show the outline in place of instanced meshes. Instances cannot have an outline of their own. */
	UPROPERTY()
	TMap<FName, TObjectPtr<UStaticMeshComponent>> OutlineProxies;
	UPROPERTY()
	TMap<FName, TObjectPtr<UInstancedStaticMeshComponent>> InstancedOutlineProxies;
	UPROPERTY()
	EOutlineColor OutlineColor = EOutlineColor::OC_NONE;
	UPROPERTY()
	bool OnlyHighlightProxies = false;
};

/**
 * Draws outlines around actors that the local player looks at, paints or dismantles.
 *
 * The latest ShowOutline decides an actor's color. A single HideOutline removes the outline, even after several calls of ShowOutline.
 */
UCLASS()
class VARNHOLT_API UQPOutlineComponent : public USceneComponent
{
	GENERATED_BODY()
public:
	UQPOutlineComponent();

	/** Returns the component of the local player, or null. */
	static UQPOutlineComponent* Get(const UWorld* world);
	// Calls ShowOutline or HideOutline of the character's outline component. Does nothing if the character is null.
	static void ShowOutlineFor(AQPCharacterPlayer* character, AActor* actor, EOutlineColor color);
	static void HideOutlineFor(AQPCharacterPlayer* character, AActor* actor);

	/** Shows an outline around the actor. If createDefaultProxies is false, the caller has to add copies of instanced meshes. */
	UFUNCTION(BlueprintCallable)
	void ShowOutline(
		AActor* actorToOutline, EOutlineColor color, bool createDefaultProxies = true, bool onlyHighlightProxies = false);
	UFUNCTION(BlueprintCallable)
	void HideOutline(AActor* actor);

	// Proxies: temporary meshes that show the outline of an actor. These functions return null unless ShowOutline was called for the actor.

	UFUNCTION(BlueprintCallable)
	UStaticMeshComponent* FindOrAddOutlineProxy(const AActor* actor, FName identifier);
	UFUNCTION(BlueprintCallable)
	UInstancedStaticMeshComponent* FindOrAddInstancedOutlineProxy(const AActor* actor, FName identifier);
	UFUNCTION(BlueprintCallable)
	void RemoveOutlineProxy(const AActor* actor, FName identifier);
	UFUNCTION(BlueprintCallable)
	void RemoveInstancedOutlineProxy(const AActor* actor, FName identifier);

	/** Shows the outlines that had to wait for the end of a build effect. */
	UFUNCTION(BlueprintCallable)
	void BuildEffectFinished();

	const FActorOutlineState* GetOutlineStateForActor(const AActor* actor) const;

protected:
	/** Applies the outline color to the actor's own meshes, and to the temporary copies of its instanced meshes. */
	void UpdateOutlineState(FActorOutlineState& state);

private:
	bool IsOwnedByLocalPlayer() const;
	FActorOutlineState* GetOutlineStateForActor(const AActor* actor);
	void CreateDefaultProxies(FActorOutlineState& state);
	void AddInstanceProxies(FActorOutlineState& state, const TArray<FInstanceData>& instances, const FTransform& transform);
	void AddSharedInstanceProxies(FActorOutlineState& state, const TArray<FInstanceData>& instances, const FTransform& transform);
	UStaticMeshComponent* CreateOutlineProxy(FActorOutlineState& state, FName identifier);
	UInstancedStaticMeshComponent* CreateInstancedOutlineProxy(FActorOutlineState& state, FName identifier);
	static void SetupOutlineProxyComponent(const FActorOutlineState& state, UStaticMeshComponent* proxy);

	UPROPERTY()
	TArray<FActorOutlineState> mActorOutlineStates;
};
