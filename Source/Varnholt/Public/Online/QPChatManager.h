#pragma once

#include "Common/QPSubsystem.h"
#include "QPChatManager.generated.h"

class AController;
class AQPPlayerController;
class AQPPlayerState;

UENUM(BlueprintType)
enum class EQPChatMessageType : uint8
{
	CMT_PlayerMessage,
	CMT_SystemMessage,
	/** From K.I.V., the ship's assistant. */
	CMT_KivMessage
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FChatMessageStruct
{
	GENERATED_BODY()
public:
	FChatMessageStruct() = default;
	FChatMessageStruct(const FString& messageString, AQPPlayerState* sender, double serverTimeStamp);

	UPROPERTY(BlueprintReadWrite)
	FString MessageString;
	/** World time of the server, in seconds. Sorts the messages. */
	UPROPERTY(BlueprintReadWrite)
	double ServerTimeStamp = 0.;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<AQPPlayerState> Sender;
	/** Name of the sender, shown after the sender has left the game. */
	UPROPERTY()
	FString CachedPlayerName = TEXT("NONAME");
	UPROPERTY()
	FLinearColor CachedColor = FLinearColor::White;
	UPROPERTY()
	EQPChatMessageType MessageType = EQPChatMessageType::CMT_PlayerMessage;

	/** World time of this computer at which the message was added to the history, in seconds. */
	double LocalTime = 0.;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnChatMessageAdded);

/** Distributes chat messages. The server and each client have their own history. A client's history begins when it joins. */
UCLASS()
class VARNHOLT_API AQPChatManager : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPChatManager* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPChatManager* Get(const UObject* worldContext);

	/** Sends a message from the server to all players. Ignored by the author's client, which has already added it. */
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_BroadcastChatMessage(const FChatMessageStruct& newMessage);
	/** Creates a system message. */
	FChatMessageStruct MakeNotice(const FString& message) const;
	void TellEverybody(const FString& message) { Multicast_BroadcastChatMessage(MakeNotice(message)); }
	/** Sends a system message to one player. Does nothing if `player` is null. Has to be called on the server. */
	static void TellPlayer(AController* player, const FString& message);
	/** Sends a system message to a player who is joining, as soon as the client can show it. Has to be called on the server. */
	static void TellNewPlayer(AQPPlayerController* player, const FString& message);
	/** Adds the message to the local history. */
	void AddChatMessageToReceived(const FChatMessageStruct& newMessage);
	/** Appends to the array, oldest first. */
	UFUNCTION(BlueprintCallable)
	void GetReceivedChatMessages(TArray<FChatMessageStruct>& out_messages) const { out_messages.Append(mReceivedMessages); }

	UFUNCTION(BlueprintPure)
	int32 GetMaxNumMessagesInHistory() const { return mMaxNumMessagesInHistory; }
	/** In seconds. */
	UFUNCTION(BlueprintPure)
	float GetMessageVisibleDuration() const { return mMessageVisibleDuration; }
	static FString GetChatMessageName(const FChatMessageStruct& message);
	static FLinearColor GetChatMessageColor(const FChatMessageStruct& message);

	UPROPERTY(BlueprintAssignable)
	FOnChatMessageAdded OnChatMessageAdded;

protected:
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxNumMessagesInHistory = 50;
	UPROPERTY(EditDefaultsOnly)
	float mMessageVisibleDuration = 10.f;

private:
	UPROPERTY()
	TArray<FChatMessageStruct> mReceivedMessages;
};
