#pragma once

#include "Components/SceneComponent.h"
#include "Engine/GameInstance.h"
#include "GameFramework/Actor.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/PlayerController.h"
#include "PlayActors.generated.h"

// Actors for network tests. Each world records the events of its actors in their order

/** An object inside an actor, replicated on request. */
UCLASS()
class UPlayPart : public UObject
{
	GENERATED_BODY()

public:
	bool IsSupportedForNetworking() const override { return true; }
	int32 GetFunctionCallspace(UFunction* function, FFrame* stack) override;
	bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(NetMulticast, Reliable)
	void Paint(int32 color);
	void Paint_Implementation(int32 color) { Color = color; }
	UFUNCTION()
	void OnRep_Value();

	UPROPERTY(ReplicatedUsing = OnRep_Value)
	int32 Value = 0;
	UPROPERTY(Replicated)
	TObjectPtr<UPlayPart> Friend;
	/** Replicated once, then changed by remote calls. */
	UPROPERTY(Replicated)
	int32 Color = 0;
};

/** Shows the value of an object that clients do not have. Two labels are equal if they show the same value. */
USTRUCT()
struct FPlayLabel
{
	GENERATED_BODY()

	bool operator==(const FPlayLabel& other) const { return Show() == other.Show(); }
	int32 Show() const { return Shown ? Shown->Value : Received; }
	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& isWhole)
	{
		int32 value = Show();
		archive << value;
		Received = archive.IsLoading() ? value : Received;
		return true;
	}

	UPROPERTY()
	TObjectPtr<UPlayPart> Shown;
	int32 Received = 0;
};

template <>
struct TStructOpsTypeTraits<FPlayLabel> : TStructOpsTypeTraitsBase2<FPlayLabel>
{
	enum
	{
		WithIdenticalViaEquality = true,
		WithNetSerializer = true
	};
};

/** Stores the messages of the server to its player. */
UCLASS()
class APlayPlayer : public APlayerController
{
	GENERATED_BODY()

public:
	void ClientWasKicked_Implementation(const FText& reason) override;
};

/** Accepts all players except Mallory. */
UCLASS()
class APlayGameMode : public AGameModeBase
{
	GENERATED_BODY()

public:
	explicit APlayGameMode(const FObjectInitializer& initializer = FObjectInitializer::Get());
	void PreLogin(
		const FString& options, const FString& address, const FUniqueNetIdRepl& uniqueId, FString& errorMessage) override;
};

/** Has one encryption key, for the token "Rose". */
UCLASS()
class UPlayGame : public UGameInstance
{
	GENERATED_BODY()

public:
	void ReceivedNetworkEncryptionToken(const FString& token, const FOnEncryptionKeyResponse& delegate) override;
	void ReceivedNetworkEncryptionAck(const FOnEncryptionKeyResponse& delegate) override;

	/** Answers to requests for an encryption key. The test sends them later. */
	TArray<TFunction<void()>> Answers;
};

/** Returns the messages that the server and clients have received, in their order. Each test clears the list. */
TArray<FString>& GetNews();

UCLASS()
class APlayActor : public AActor
{
	GENERATED_BODY()

public:
	explicit APlayActor(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void TornOff() override { Note(TEXT("TornOff")); }
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void Note(const FString& event) { Events.Add(event); }
	UPlayPart* AddPart(UObject* outer = nullptr);

	UFUNCTION(Server, Reliable, WithValidation)
	void ServerAsk(int32 value);
	void ServerAsk_Implementation(int32 value);
	bool ServerAsk_Validate(int32 value) { return value >= 0; }
	UFUNCTION(Client, Reliable)
	void ClientTell(const FString& text, AActor* about);
	void ClientTell_Implementation(const FString& text, AActor* about);
	UFUNCTION(NetMulticast, Reliable)
	void AddToAll(int32 value);
	void AddToAll_Implementation(int32 value);
	UFUNCTION(NetMulticast, Unreliable)
	void Flash(int32 number);
	void Flash_Implementation(int32 number) { Flashes.Add(number); }
	UFUNCTION(BlueprintCosmetic)
	void Shine() { Note(TEXT("Shine")); }
	UFUNCTION(Server, Reliable)
	void ServerSend(const TArray<uint8>& bytes);
	void ServerSend_Implementation(const TArray<uint8>& bytes) { Bytes = bytes; }

	UFUNCTION(Server, Unreliable)
	void ServerShow(const FString& text, AActor* actor, const TArray<FVector>& places);
	void ServerShow_Implementation(const FString& text, AActor* actor, const TArray<FVector>& places) { Note(text); }

	UFUNCTION()
	void OnRep_Value();
	UFUNCTION()
	void OnRep_Target();

	UPROPERTY(ReplicatedUsing = OnRep_Value)
	int32 Value = 0;
	UPROPERTY(ReplicatedUsing = OnRep_Target)
	TObjectPtr<AActor> Target;
	UPROPERTY(Replicated)
	TObjectPtr<UPlayPart> Part;
	UPROPERTY(Replicated)
	TArray<int32> Numbers;
	UPROPERTY(Replicated)
	FPlayLabel Label;
	/** Replicated once, then changed by remote calls. */
	UPROPERTY(Replicated)
	int32 Sum = 0;

	TArray<FString> Events;
	/** Time that ServerAsk takes, in seconds. */
	float AnswerTime = 0.f;
	TArray<int32> Flashes;
	TArray<uint8> Bytes;
};
