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
 * Manages the marks of actors on compass and map.
 *
 * The server adds, changes and removes marks, and replicates them to all players. In addition, each computer can have local marks that are
 * not replicated.
 */
UCLASS()
class VARNHOLT_API AQPActorRepresentationManager : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPActorRepresentationManager();
	void BeginPlay() override;
	/** Updates the marks of moving actors. */
	void Tick(float deltaSeconds) override;

	/** Null on clients until the manager has been replicated. */
	UFUNCTION(BlueprintPure)
	static AQPActorRepresentationManager* Get(const UObject* worldContext);

	/**
	 * Creates the mark of an actor, which has to implement IQPActorRepresentationInterface. Returns null if the actor already has a mark.
	 */
	UQPActorRepresentation* CreateAndAddNewRepresentation(
		AActor* realActor, bool isLocal = false, TSubclassOf<UQPActorRepresentation> representationClass = nullptr);
	/**
	 * Creates a mark for a location, on this computer only. The caller has to add the mark with AddRepresentation. The mark is removed
	 * after its life span.
	 * @param lifeSpan   in seconds; 0 for unlimited
	 */
	UQPActorRepresentation* CreateNewRepresentationNoActor(const FVector& location, UTexture2D* texture,
		const FLinearColor& color, float lifeSpan, bool showInCompass, bool showOnMap, ERepresentationType type,
		TSubclassOf<UQPActorRepresentation> representationClass);
	void AddRepresentation(UQPActorRepresentation* representation);
	void RemoveRepresentation(UQPActorRepresentation* representation);
	/** Updates the mark after the appearance of its actor has changed. */
	void UpdateRepresentation(UQPActorRepresentation* representation);
	// Both functions return false if the actor has no mark.
	bool RemoveRepresentationOfActor(AActor* realActor);
	bool UpdateRepresentationOfActor(AActor* realActor);

	UFUNCTION(BlueprintPure)
	UQPActorRepresentation* FindActorRepresentation(const AActor* actor) const;
	/** Appends all marks. */
	UFUNCTION(BlueprintPure)
	void GetAllActorRepresentations(TArray<UQPActorRepresentation*>& out_allRepresentations) const;

	/** Logs the marks that are sent to all players. */
	void DumpActorRepresentations() const;

	/** True if the player who controls the pawn has not hidden this kind of mark on the compass. */
	UFUNCTION(BlueprintPure)
	bool GetCompassRepresentationTypeFilter(const APawn* pawn, ERepresentationType type) const;

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UPROPERTY(BlueprintAssignable)
	FOnActorRepresentationChanged mOnActorRepresentationAdded;
	UPROPERTY(BlueprintAssignable)
	FOnActorRepresentationChanged mOnActorRepresentationRemoved;
	UPROPERTY(BlueprintAssignable)
	FOnActorRepresentationChanged mOnActorRepresentationUpdated;
	/** Called when the local player has shown or hidden a kind of mark. */
	UPROPERTY(BlueprintAssignable)
	FOnActorRepresentationTypeFiltered mOnActorRepresentationTypeFilteredOnCompass;

private:
	bool IsReplicated(const UQPActorRepresentation& representation) const;
	void TellClients();

	UPROPERTY(Replicated)
	FQPActorRepresentationReplicator mReplicatedRepresentations;
	UPROPERTY()
	TArray<TObjectPtr<UQPActorRepresentation>> mLocalRepresentations;
	/** Index of the mark that was updated last, and number of marks that are due for an update. */
	int32 mFollowedIndex = 0;
	float mNumToFollow = 0.f;
};
