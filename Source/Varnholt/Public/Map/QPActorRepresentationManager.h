#pragma once

#include "Common/QPSubsystem.h"
#include "Map/QPActorRepresentationReplicator.h"
#include "Templates/SubclassOf.h"
#include "QPActorRepresentationManager.generated.h"

class APawn;
class AQPActorRepresentationManager;
class UQPActorRepresentation;
class UTexture2D;
enum class ERepresentationType : uint8;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnActorRepresentationChanged, UQPActorRepresentation*, representation);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(
	FOnActorRepresentationTypeFiltered, ERepresentationType, representationType, bool, visible);

/**
 * Manages the representations of actors: their icons on the map and the compass.
 *
 * The server replicates its representations to all players. Each computer can also have local representations that are not replicated.
 */
UCLASS()
class VARNHOLT_API AQPActorRepresentationManager : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPActorRepresentationManager();
	void BeginPlay() override;
	/** Updates the representations of moving actors. */
	void Tick(float deltaSeconds) override;

	/** Null on clients until the manager has been replicated. */
	UFUNCTION(BlueprintPure)
	static AQPActorRepresentationManager* Get(const UObject* worldContext);

	/**
	 * Creates the representation of an actor, which has to implement IQPActorRepresentationInterface. Returns null if the actor already has
	 * a representation.
	 */
	UQPActorRepresentation* CreateAndAddNewRepresentation(
		AActor* realActor, bool isLocal = false, TSubclassOf<UQPActorRepresentation> representationClass = nullptr);
	/**
	 * Creates a representation for a location, on this computer only. The caller has to add it with AddRepresentation.
	 *
	 * @param lifeSpan   in seconds; 0 for unlimited
	 */
	UQPActorRepresentation* CreateNewRepresentationNoActor(const FVector& location, UTexture2D* texture,
		const FLinearColor& color, float lifeSpan, bool showInCompass, bool showOnMap, ERepresentationType type,
		TSubclassOf<UQPActorRepresentation> representationClass);
	void AddRepresentation(UQPActorRepresentation* representation);
	void RemoveRepresentation(UQPActorRepresentation* representation);
	/** Updates the representation after the appearance of its actor has changed. */
	void UpdateRepresentation(UQPActorRepresentation* representation);
	// Both functions return false if the actor has no representation.
	bool RemoveRepresentationOfActor(AActor* realActor);
	bool UpdateRepresentationOfActor(AActor* realActor);

	UFUNCTION(BlueprintPure)
	UQPActorRepresentation* FindActorRepresentation(const AActor* actor) const;
	/** Appends the replicated representations, and those that only exist on this computer. */
	UFUNCTION(BlueprintPure)
	void GetAllActorRepresentations(TArray<UQPActorRepresentation*>& out_allRepresentations) const;

	/** Logs all replicated representations. */
	void DumpActorRepresentations() const;

	/** True if the player who controls the pawn sees this kind of representation on the compass. */
	UFUNCTION(BlueprintPure)
	bool GetCompassRepresentationTypeFilter(const APawn* pawn, ERepresentationType type) const;

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UPROPERTY(BlueprintAssignable)
	FOnActorRepresentationChanged mOnActorRepresentationAdded;
	UPROPERTY(BlueprintAssignable)
	FOnActorRepresentationChanged mOnActorRepresentationRemoved;
	UPROPERTY(BlueprintAssignable)
	FOnActorRepresentationChanged mOnActorRepresentationUpdated;
	/** Called when the local player has shown or hidden one kind of representation. */
	UPROPERTY(BlueprintAssignable)
	FOnActorRepresentationTypeFiltered mOnActorRepresentationTypeFilteredOnCompass;

private:
	bool IsReplicated(const UQPActorRepresentation& representation) const;
	void TellClients();

	UPROPERTY(Replicated)
	FQPActorRepresentationReplicator mReplicatedRepresentations;
	UPROPERTY()
	TArray<TObjectPtr<UQPActorRepresentation>> mLocalRepresentations;
	/** Index of the representation that was updated last. */
	int32 mFollowedIndex = 0;
	/** Increases in each frame. When it reaches 1, one representation is updated, and 1 is subtracted. */
	float mNumToFollow = 0.f;
};
