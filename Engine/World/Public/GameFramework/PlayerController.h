#pragma once

#include "Camera/CameraTypes.h"
#include "Engine/EngineBaseTypes.h"
#include "Engine/NetSerialization.h"
#include "GameFramework/Controller.h"
#include "WorldPartition/WorldPartitionStreamingSource.h"
#include "PlayerController.generated.h"

class AHUD;
class APlayerCameraManager;
class ASpectatorPawn;
class UCheatManager;
class UInputComponent;
class ULocalPlayer;
class UNetConnection;
class UPlayer;
class UPlayerInput;
struct FInputKeyParams;
struct FInputModeDataBase;

/**
 * A player's will, on the server and on that player's own machine; no other machine knows it.
 *
 * Local controllers have input, HUD and viewport as well. Calls that begin with "Client" reach the owning machine.
 */
UCLASS(Config = Game, Blueprintable, NotPlaceable)
class ENGINE_API APlayerController : public AController, public IWorldPartitionStreamingSourceProvider
{
	GENERATED_BODY()

public:
	explicit APlayerController(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// ---- The player (PlayerController.cpp) ----

	/** Null, a local player or a connection. */
	UPROPERTY()
	TObjectPtr<UPlayer> Player;
	virtual void SetPlayer(UPlayer* player);
	/** Null on the server for players at other machines. */
	ULocalPlayer* GetLocalPlayer() const;
	bool IsPlayerController() const override { return true; }
	bool IsLocalController() const override;
	/** Said before the controller begins play, when its player is at this machine. */
	void SetAsLocalPlayerController() { bIsLocalPlayerController = true; }
	/** Each frame, on local controllers only. */
	virtual void PlayerTick(float deltaTime);
	/** The player left: the base destroys the pawn. */
	virtual void PawnLeavingGame();
	/** True when the controller deals with its own end. */
	virtual bool DestroyNetworkActorHandled();
	APawn* GetPawnOrSpectator() const;
	/** A view without a body, until there is one. */
	UFUNCTION(Client, Reliable)
	void ClientStartSpectating();
	virtual void ClientStartSpectating_Implementation();
	virtual void AcknowledgePossession(APawn* pawn);
	void SetPawn(APawn* pawn) override;

	UFUNCTION(Client, Reliable)
	void ClientRestart(APawn* NewPawn);
	virtual void ClientRestart_Implementation(APawn* NewPawn);
	UFUNCTION(Server, Reliable, WithValidation)
	void ServerAcknowledgePossession(APawn* P);
	virtual void ServerAcknowledgePossession_Implementation(APawn* P);
	virtual bool ServerAcknowledgePossession_Validate(APawn* P) { return true; }
	void OnRep_Pawn() override;

	// ---- View (PlayerControllerView.cpp) ----

	/** The camera manager's view, else that of the view target's eyes. Right on the server for remote players too. */
	void GetPlayerViewPoint(FVector& outLocation, FRotator& outRotation) const override;
	AActor* GetViewTarget() const override;
	virtual void SetViewTarget(AActor* viewTarget, FViewTargetTransitionParams transition = FViewTargetTransitionParams());
	virtual void UpdateRotation(float deltaTime);
	/** The server turns the player's view. */
	UFUNCTION(Client, Reliable)
	void ClientSetRotation(FRotator NewRotation);
	virtual void ClientSetRotation_Implementation(FRotator NewRotation) { SetControlRotation(NewRotation); }
	virtual void GetAudioListenerPosition(FVector& outLocation, FVector& outFront, FVector& outRight) const;
	void GetViewportSize(int32& outX, int32& outY) const;
	/** Where a client's camera is, for what the server measures from there. */
	UFUNCTION(Server, Unreliable, WithValidation)
	void ServerUpdateCamera(FVector_NetQuantize CamLoc, int32 CamPitchAndYaw);
	virtual void ServerUpdateCamera_Implementation(FVector_NetQuantize CamLoc, int32 CamPitchAndYaw);
	virtual bool ServerUpdateCamera_Validate(FVector_NetQuantize CamLoc, int32 CamPitchAndYaw) { return true; }
	virtual void SetCinematicMode(bool cinematic, bool hidePlayer, bool affectsHUD, bool affectsMovement, bool affectsTurning);

	/** May be missing. */
	UPROPERTY()
	TObjectPtr<APlayerCameraManager> PlayerCameraManager;
	UPROPERTY()
	TSubclassOf<APlayerCameraManager> PlayerCameraManagerClass;
	/** Mouse and stick since the last rotation update. */
	FRotator RotationInput = FRotator::ZeroRotator;

	// ---- Input and HUD (PlayerControllerInput.cpp in UI) ----

	/** Local controllers only. */
	virtual void SetupInputComponent();
	virtual void InitInputSystem();
	virtual bool InputKey(const FInputKeyParams& params);
	virtual void BuildInputStack(TArray<UInputComponent*>& stack);
	virtual void PreProcessInput(const float deltaTime, const bool gamePaused) {}
	virtual void PostProcessInput(const float deltaTime, const bool gamePaused) {}
	void PushInputComponent(UInputComponent* component);
	bool PopInputComponent(UInputComponent* component);
	virtual void FlushPressedKeys();
	bool IsInputKeyDown(const struct FKey& key) const;
	virtual void AddPitchInput(float value);
	virtual void AddYawInput(float value);
	virtual void SetInputMode(const FInputModeDataBase& mode);
	virtual void SetShowMouseCursor(bool show) { bShowMouseCursor = show; }
	bool ShouldShowMouseCursor() const { return bShowMouseCursor; }
	/** Null on the server for remote players. */
	AHUD* GetHUD() const { return MyHUD; }
	template <typename T>
	T* GetHUD() const
	{
		return Cast<T>(MyHUD.Get());
	}
	UFUNCTION(Client, Reliable)
	void ClientSetHUD(TSubclassOf<AHUD> NewHUDClass);
	virtual void ClientSetHUD_Implementation(TSubclassOf<AHUD> NewHUDClass);
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;

	UPROPERTY(Transient)
	TObjectPtr<UPlayerInput> PlayerInput;
	UPROPERTY(Transient)
	TObjectPtr<AHUD> MyHUD;
	UPROPERTY()
	uint8 bShowMouseCursor : 1 = false;

	// ---- Cheats and console (PlayerControllerConsole.cpp) ----

	UPROPERTY()
	TSubclassOf<UCheatManager> CheatClass;
	UPROPERTY(Transient)
	TObjectPtr<UCheatManager> CheatManager;
	/** Makes the manager when there is none and the game mode allows it, or when forced. */
	virtual void AddCheats(bool force = false);
	/** Runs a line as if the player had typed it; on the server for remote players too. Returns what it said. */
	virtual FString ConsoleCommand(const FString& command, bool writeToLog = true);

	/** Shows a text to the player. */
	UFUNCTION(Client, Reliable)
	void ClientMessage(const FString& S, FName Type = NAME_None, float MsgLifeTime = 0.f);
	virtual void ClientMessage_Implementation(const FString& S, FName Type, float MsgLifeTime);
	/** On the owning machine: the latest of them, oldest first. */
	const TArray<FString>& GetShownMessages() const { return ShownMessages; }

	// ---- Connection and travel (PlayerControllerNetwork.cpp in net) ----

	/** The player's connection on the server, the one to the server on a client; null for a host's own player. */
	UNetConnection* GetNetConnection() const override;
	virtual void OnNetCleanup(UNetConnection* connection);
	/** Server: whether a call runs that this player's machine has sent. What the server calls by itself is not asked for. */
	virtual bool MayCall(const UFunction& function, const void* parameters) { return true; }
	virtual void SetNetSpeed(int32 speed);
	virtual void PreClientTravel(const FString& pendingURL, ETravelType travelType, bool isSeamlessTravel) {}
	virtual void NotifyLoadedWorld(FName worldPackageName, bool finalDest);
	void ClientTravel(const FString& url, ETravelType travelType, bool seamless = false);

	UFUNCTION(Client, Reliable)
	void ClientTravelInternal(const FString& URL, ETravelType TravelType, bool bSeamless);
	virtual void ClientTravelInternal_Implementation(const FString& URL, ETravelType TravelType, bool bSeamless);
	UFUNCTION(Client, Reliable)
	void ClientWasKicked(const FText& KickReason);
	virtual void ClientWasKicked_Implementation(const FText& KickReason) {}
	UFUNCTION(Client, Reliable)
	void ClientReturnToMainMenuWithTextReason(const FText& ReturnReason);
	virtual void ClientReturnToMainMenuWithTextReason_Implementation(const FText& ReturnReason);

	// ---- Streaming (PlayerController.cpp) ----

	bool GetStreamingSource(FWorldPartitionStreamingSource& outSource) const override;
	virtual void GetStreamingSourceLocationAndRotation(FVector& outLocation, FRotator& outRotation) const;

	void PostInitializeComponents() override;
	void TickActor(float deltaTime, ELevelTick tickType, FActorTickFunction& thisTickFunction) override;
	void Destroyed() override;
	void OnPossess(APawn* pawn) override;
	bool IsNetRelevantFor(const AActor* realViewer, const AActor* viewTarget, const FVector& sourceLocation) const override;

	UPROPERTY()
	TObjectPtr<UNetConnection> NetConnection;
	/** The pawn whose possession this client has acknowledged. */
	UPROPERTY()
	TObjectPtr<APawn> AcknowledgedPawn;
	uint8 bCinematicMode : 1 = false;
	uint8 bHidePawnInCinematicMode : 1 = false;
	uint8 bCinemaDisableInputMove : 1 = false;
	uint8 bCinemaDisableInputLook : 1 = false;
	UPROPERTY()
	uint8 bEnableStreamingSource : 1 = true;
	uint8 NetPlayerIndex = 0;

protected:
	/** Lets the input stack hear what has happened since the last frame (PlayerControllerInput.cpp in UI). */
	void TickPlayerInput(float deltaTime, bool gamePaused);
	void StopSpectating();

	/** Lowest first. */
	TArray<TWeakObjectPtr<UInputComponent>> CurrentInputStack;

private:
	UPROPERTY()
	TObjectPtr<ASpectatorPawn> SpectatorPawn;
	TArray<FString> ShownMessages;
	uint8 bIsLocalPlayerController : 1 = false;
	/** The server has said that there is a body, which has not arrived. */
	uint8 bWaitsForPawn : 1 = false;
};
