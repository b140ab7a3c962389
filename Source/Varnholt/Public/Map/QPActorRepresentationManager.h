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
 * The server adds, changes and removes marks, and sends the same ones to all players. Each computer can have additional marks of its
 * own.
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

	/** The actor has to implement IQPActorRepresentationInterface. Returns null if it has a mark already. */
	UQPActorRepresentation* CreateAndAddNewRepresentation(
		AActor* realActor, bool isLocal = false, TSubclassOf<UQPActorRepresentation> representationClass = nullptr);
	/**
	 * Creates a mark for a location, on this computer only. It has to be added with AddRepresentation, and is removed after its life
	 * span.
	 * @param lifeSpan in seconds; 0 for unlimited
	 */
	UQPActorRepresentation* CreateNewRepresentationNoActor(const FVector& location, UTexture2D* texture,
		const FLinearColor& color, float lifeSpan, bool showInCompass, bool showOnMap, ERepresentationType type,
		TSubclassOf<UQPActorRepresentation> representationClass);
	void AddRepresentation(UQPActorRepresentation* representation);
	void RemoveRepresentation(UQPActorRepresentation* representation);
	/** Has to be called after the actor's look has changed. */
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

	/** True if the pawn's player wants to see this kind of mark on the compass. */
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
