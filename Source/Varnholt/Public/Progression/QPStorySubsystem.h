#pragma once

#include "Framework/QPSubsystem.h"
#include "Progression/QPSchematic.h"
#include "Saving/QPSaveInterface.h"
#include "QPStorySubsystem.generated.h"

class AQPCharacterPlayer;
class AQPPlayerController;
class AQPPlayerState;
class UQPGamePhase;
class UQPMessage;
class UQPOnboardingStep;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(
	FOnMessageFinishedForPlayer, AQPPlayerController*, playerController, UQPMessage*, message);

/** On its way to a player, or waiting for its turn there. */
USTRUCT()
struct FUnheardMessage
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TObjectPtr<AQPPlayerState> Player;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPMessage> Message;
};

/**
 * Tells the story: it hears what happens in the game, and sends those players the messages that fit.
 *
 * The server decides which messages play, in which order and for whom (QPStoryMessages.cpp). Each player's screen then plays them one
 * after the other, and tells the server when one has ended.
 */
UCLASS()
class VARNHOLT_API AQPStorySubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	static AQPStorySubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPStorySubsystem* Get(const UObject* worldContext);

	void BeginPlay() override;
	bool ShouldSave_Implementation() const override { return true; }

	// Server: what happened. The first ones are bound to the services that tell them.

	UFUNCTION()
	void OnSchematicsPurchased(const TArray<TSubclassOf<UQPSchematic>>& schematics, AQPCharacterPlayer* purchaseInstigator);
	UFUNCTION()
	void OnGamePhaseChanged(UQPGamePhase* gamePhase);
	UFUNCTION()
	void OnGameCompleted();
	UFUNCTION()
	void OnOnboardingStepUpdated(UQPOnboardingStep* onboardingStep);
	void OnItemPickuped(AQPPlayerState* player, const FItemAmount& totalPickedUp);
	void OnItemManuallyCrafted(AQPPlayerState* player, const FItemAmount& crafted);
	void OnBuildingBuilt(AQPPlayerState* player, TSubclassOf<AActor> buildingClass, int64 totalBuilt);
	void OnBuildingDismantled(AQPPlayerState* player, TSubclassOf<AActor> buildingClass, int64 totalDismantled);
	void OnFirstItemSinkFailure(TSubclassOf<UQPItemDescriptor> item);
	UFUNCTION(BlueprintCallable)
	void OnSpaceElevatorFullyBuilt();
	void OnSpaceElevatorShipmentLockedIn(AQPPlayerState* player, UQPGamePhase* gamePhase);

	/** Server: what that player had not heard when the game was saved, or on leaving, comes again with the first steps after a login. */
	void TellAgain(const AQPPlayerController& player);
	/** Server: that player has heard it. */
	void NoteMessageHeard(AQPPlayerController* player, UQPMessage* message);

	/** By this world, each once, in the order in which they first were. */
	const TArray<TObjectPtr<UQPMessage>>& GetAllPlayedMessages() const { return mAllPlayedMessages; }
	/** Server. */
	UPROPERTY(BlueprintAssignable)
	FOnMessageFinishedForPlayer mOnMessageFinishedForPlayerDelegate;

	// The machine of a player.

	/** What somebody says whose message was cut off; null for nothing. */
	UQPMessage* GetPlayableInterruptMessage(AQPPlayerState* player) const;
	void ForwardMessagesToGameUI(const TArray<UQPMessage*>& messages) const;
	UFUNCTION()
	void OnLocalPlayerMessageFinished(UQPMessage* message);
	/** Adds a line. */
	void GetStoryDebugData(TArray<FString>& out_debugData) const;

private:
	/** Each frame, until the services are there. */
	UFUNCTION()
	void SetupDelegates();
	/** Plays those whose trigger is of that kind and fits. */
	template <typename DependencyType, typename Predicate>
	void PlayTriggered(AQPPlayerState* instigator, Predicate&& fits);
	static void Send(const AQPPlayerController& player, const TArray<UQPMessage*>& messages);
	void TryPlayMessages(const TArray<UQPMessage*>& messages, AQPPlayerState* instigator);
	/** False when the message cannot play without somebody who brought it about. */
	bool FindReceivers(
		const UQPMessage& message, const AQPPlayerState* instigator, TArray<AQPPlayerController*>& out_receivers) const;

	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPMessage>> mAllMessages;
	UPROPERTY(SaveGame)
	TArray<TObjectPtr<UQPMessage>> mAllPlayedMessages;
	UPROPERTY(SaveGame)
	TArray<FUnheardMessage> mUnheardMessages;
	/** Whom TellAgain has told. */
	TSet<TWeakObjectPtr<const AQPPlayerController>> mToldAgain;
	/** The world's times, since it was loaded. */
	TMap<ESchematicType, TArray<double>> mSchematicPurchaseHistory;
};
