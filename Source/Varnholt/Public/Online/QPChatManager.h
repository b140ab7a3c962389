#pragma once

#include "Framework/QPSubsystem.h"
#include "QPChatManager.generated.h"

class AQPPlayerState;

UENUM(BlueprintType)
enum class EQPChatMessageType : uint8
{
	CMT_PlayerMessage,
	CMT_SystemMessage,
	/** Of the assistant that accompanies the players. */
	CMT_KivMessage
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FChatMessageStruct
{
	GENERATED_BODY()
public:
	FChatMessageStruct() = default;
	FChatMessageStruct(const FString& messageString, AQPPlayerState* sender, float serverTimeStamp);

	UPROPERTY(BlueprintReadWrite)
	FString MessageString;
	/** Seconds of the server's world. */
	UPROPERTY(BlueprintReadWrite)
	float ServerTimeStamp = 0.f;
	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<AQPPlayerState> Sender;
	/** For when the sender is gone. */
	UPROPERTY()
	FString CachedPlayerName = TEXT("NONAME");
	UPROPERTY()
	FLinearColor CachedColor = FLinearColor::White;
	UPROPERTY()
	EQPChatMessageType MessageType = EQPChatMessageType::CMT_PlayerMessage;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnChatMessageAdded);

/** Carries what players say to each other. Every machine has a history of its own, which begins when it joins. */
UCLASS()
class VARNHOLT_API AQPChatManager : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPChatManager* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPChatManager* Get(const UObject* worldContext);

	/** From the server to everybody but the sender, who has it already. */
	UFUNCTION(NetMulticast, Reliable)
	void Multicast_BroadcastChatMessage(const FChatMessageStruct& newMessage);
	/** From the server itself. */
	FChatMessageStruct MakeNotice(const FString& message) const;
	void TellEverybody(const FString& message) { Multicast_BroadcastChatMessage(MakeNotice(message)); }
	/** On this machine. */
	void AddChatMessageToReceived(const FChatMessageStruct& newMessage);
	/** Appends, oldest first. */
	UFUNCTION(BlueprintCallable)
	void GetReceivedChatMessages(TArray<FChatMessageStruct>& out_messages) const { out_messages.Append(mReceivedMessages); }

	UFUNCTION(BlueprintPure)
	int32 GetMaxNumMessagesInHistory() const { return mMaxNumMessagesInHistory; }
	/** Seconds for which a new message is shown. */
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
