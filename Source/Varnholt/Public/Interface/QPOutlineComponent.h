#pragma once

#include "Components/SceneComponent.h"
#include "Interface/QPOutlineColor.h"
#include "QPOutlineComponent.generated.h"

class AQPCharacterPlayer;
class UInstancedStaticMeshComponent;
class UStaticMeshComponent;
struct FInstanceData;

/** One actor with an outline. */
USTRUCT()
struct VARNHOLT_API FActorOutlineState
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<AActor> Actor;
	/** Meshes that stand in for instances, which cannot have an outline of their own. */
	UPROPERTY()
	TMap<FName, TObjectPtr<UStaticMeshComponent>> OutlineProxies;
	UPROPERTY()
	TMap<FName, TObjectPtr<UInstancedStaticMeshComponent>> InstancedOutlineProxies;
	UPROPERTY()
	EOutlineColor OutlineColor = EOutlineColor::OC_NONE;
	/** The actor's own meshes stay as they are. */
	UPROPERTY()
	bool OnlyHighlightProxies = false;
};

/**
 * Draws outlines around whole actors, for the player at this machine only: what that player looks at, paints or takes down.
 *
 * Each player has one. The last one to ask decides on an actor's colour, and a single `HideOutline` ends it.
 */
UCLASS()
class VARNHOLT_API UQPOutlineComponent : public USceneComponent
{
	GENERATED_BODY()
public:
	UQPOutlineComponent();

	/** The component of the player at this machine. */
	static UQPOutlineComponent* Get(const UWorld* world);
	/** For callers who have a player, or none. */
	static void ShowOutlineFor(AQPCharacterPlayer* character, AActor* actor, EOutlineColor color);
	static void HideOutlineFor(AQPCharacterPlayer* character, AActor* actor);

	/** The first time also makes proxies for what is drawn as instances, if asked to. */
	UFUNCTION(BlueprintCallable)
	void ShowOutline(
		AActor* actorToOutline, EOutlineColor color, bool createDefaultProxies = true, bool onlyHighlightProxies = false);
	UFUNCTION(BlueprintCallable)
	void HideOutline(AActor* actor);

	// Proxies of an actor that has an outline; null for others.

	UFUNCTION(BlueprintCallable)
	UStaticMeshComponent* FindOrAddOutlineProxy(const AActor* actor, FName identifier);
	UFUNCTION(BlueprintCallable)
	UInstancedStaticMeshComponent* FindOrAddInstancedOutlineProxy(const AActor* actor, FName identifier);
	UFUNCTION(BlueprintCallable)
	void RemoveOutlineProxy(const AActor* actor, FName identifier);
	UFUNCTION(BlueprintCallable)
	void RemoveInstancedOutlineProxy(const AActor* actor, FName identifier);

	/** Outlines that waited for a building to appear. */
	UFUNCTION(BlueprintCallable)
	void BuildEffectFinished();

	const FActorOutlineState* GetOutlineStateForActor(const AActor* actor) const;

protected:
	/** Hands the colour to the actor's meshes and the proxies. */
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
