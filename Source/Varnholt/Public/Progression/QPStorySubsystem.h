#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Progression/QPSchematic.h"
#include "QPStorySubsystem.generated.h"

class AQPCharacterPlayer;
class AQPPlayerController;
class AQPPlayerState;
class UQPGamePhase;
class UQPMessage;
class UQPOnboardingStep;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(
	FOnMessageFinishedForPlayer, AQPPlayerController*, playerController, UQPMessage*, message);

/** A message that was sent to a player who has not heard it yet. */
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
 * Tells the story: reacts to events in the game, and sends matching messages to the players.
 *
 * The server decides which messages play, in which order and for whom (QPStoryMessages.cpp). Each player's UI plays them one after the
 * other, and reports the end of each message to the server.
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

	// Events on the server. Most of these functions are bound to delegates of other subsystems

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

	/** Server only. Sends the messages that a spawned player has missed. Only the first call for each controller has an effect. */
	void TellAgain(const AQPPlayerController& player);
	/** Server only. Records that the player has heard the message. */
	void NoteMessageHeard(AQPPlayerController* player, UQPMessage* message);

	/** All messages that were played in this world, without duplicates, in the order of their first playing. */
	const TArray<TObjectPtr<UQPMessage>>& GetAllPlayedMessages() const { return mAllPlayedMessages; }
	/** Called on the server. */
	UPROPERTY(BlueprintAssignable)
	FOnMessageFinishedForPlayer mOnMessageFinishedForPlayerDelegate;

	// Functions for the local player

	/** Returns a message in which a character comments on the interruption of another message. Null if there is none. */
	UQPMessage* GetPlayableInterruptMessage(AQPPlayerState* player) const;
	void ForwardMessagesToGameUI(const TArray<UQPMessage*>& messages) const;
	UFUNCTION()
	void OnLocalPlayerMessageFinished(UQPMessage* message);
	/** Appends a line with the remaining time of mMessageCooldown. */
	void GetStoryDebugData(TArray<FString>& out_debugData) const;

private:
	/** Binds the event functions to delegates of other subsystems. Repeated in each frame until these subsystems are available. */
	UFUNCTION()
	void SetupDelegates();
	/** Plays the messages whose trigger is of type DependencyType, if `fits` returns true for this trigger. */
	template <typename DependencyType, typename Predicate>
	void PlayTriggered(AQPPlayerState* instigator, Predicate&& fits);
	static void Send(const AQPPlayerController& player, const TArray<UQPMessage*>& messages);
	void TryPlayMessages(const TArray<UQPMessage*>& messages, AQPPlayerState* instigator);
	/** Returns false if the message requires an instigator, but `instigator` is null. */
	bool FindReceivers(
		const UQPMessage& message, const AQPPlayerState* instigator, TArray<AQPPlayerController*>& out_receivers) const;

	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPMessage>> mAllMessages;
	UPROPERTY(SaveGame)
	TArray<TObjectPtr<UQPMessage>> mAllPlayedMessages;
	UPROPERTY(SaveGame)
	TArray<FUnheardMessage> mUnheardMessages;
	/** Players to whom TellAgain has already sent the messages that they had missed. */
	TSet<TWeakObjectPtr<const AQPPlayerController>> mToldAgain;
	/** Purchase times for each schematic type, in seconds of world time. Contains only purchases since the world was loaded. */
	TMap<ESchematicType, TArray<double>> mSchematicPurchaseHistory;
};
