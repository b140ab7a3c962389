#pragma once

#include "Framework/QPSubsystem.h"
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
 * Keeps what compass and map show of actors.
 *
 * The server adds, changes and takes away; all players are sent the same marks. A machine may have further ones of its own.
 */
UCLASS()
class VARNHOLT_API AQPActorRepresentationManager : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPActorRepresentationManager();
	void BeginPlay() override;
	/** Follows what moves. */
	void Tick(float deltaSeconds) override;

	/** On clients null until it has arrived. */
	UFUNCTION(BlueprintPure)
	static AQPActorRepresentationManager* Get(const UObject* worldContext);

	/** The actor has IQPActorRepresentationInterface. Null if it has a mark already. */
	UQPActorRepresentation* CreateAndAddNewRepresentation(
		AActor* realActor, bool isLocal = false, TSubclassOf<UQPActorRepresentation> representationClass = nullptr);
	/**
	 * For a place, on this machine only. It is there once it is added, and goes by itself after its life span.
	 * @param lifeSpan   seconds; 0 for ever
	 */
	UQPActorRepresentation* CreateNewRepresentationNoActor(const FVector& location, UTexture2D* texture,
		const FLinearColor& color, float lifeSpan, bool showInCompass, bool showOnMap, ERepresentationType type,
		TSubclassOf<UQPActorRepresentation> representationClass);
	void AddRepresentation(UQPActorRepresentation* representation);
	void RemoveRepresentation(UQPActorRepresentation* representation);
	/** After the actor has changed its looks. */
	void UpdateRepresentation(UQPActorRepresentation* representation);
	// False when the actor has no mark.
	bool RemoveRepresentationOfActor(AActor* realActor);
	bool UpdateRepresentationOfActor(AActor* realActor);

	UFUNCTION(BlueprintPure)
	UQPActorRepresentation* FindActorRepresentation(const AActor* actor) const;
	/** Appends. */
	UFUNCTION(BlueprintPure)
	void GetAllActorRepresentations(TArray<UQPActorRepresentation*>& out_allRepresentations) const;

	/** Into the log: those that all players are sent. */
	void DumpActorRepresentations() const;

	/** Whether the pawn's player wants to see marks of that kind on the compass. */
	UFUNCTION(BlueprintPure)
	bool GetCompassRepresentationTypeFilter(const APawn* pawn, ERepresentationType type) const;

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UPROPERTY(BlueprintAssignable)
	FOnActorRepresentationChanged mOnActorRepresentationAdded;
	UPROPERTY(BlueprintAssignable)
	FOnActorRepresentationChanged mOnActorRepresentationRemoved;
	UPROPERTY(BlueprintAssignable)
	FOnActorRepresentationChanged mOnActorRepresentationUpdated;
	/** The player at this machine has changed that wish. */
	UPROPERTY(BlueprintAssignable)
	FOnActorRepresentationTypeFiltered mOnActorRepresentationTypeFilteredOnCompass;

private:
	bool IsReplicated(const UQPActorRepresentation& representation) const;
	void TellClients();

	UPROPERTY(Replicated)
	FQPActorRepresentationReplicator mReplicatedRepresentations;
	UPROPERTY()
	TArray<TObjectPtr<UQPActorRepresentation>> mLocalRepresentations;
	/** The mark that was looked at last, and how many are to come by now. */
	int32 mFollowedIndex = 0;
	float mNumToFollow = 0.f;
};
