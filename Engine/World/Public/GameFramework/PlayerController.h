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
 * Controls a pawn for a player. Exists only on the server and on the player's computer. Only local controllers have input, a HUD and a
 * viewport. "Client" functions run on the player's computer.
 */
UCLASS(Config = Game, Blueprintable, NotPlaceable)
class ENGINE_API APlayerController : public AController, public IWorldPartitionStreamingSourceProvider
{
	GENERATED_BODY()

public:
	explicit APlayerController(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// ---- Player (PlayerController.cpp) ----

	/** A local player, or the connection of a remote player. Null if the controller has no player. */
	UPROPERTY()
	TObjectPtr<UPlayer> Player;
	virtual void SetPlayer(UPlayer* player);
	/** Returns null on the server for remote players. */
	ULocalPlayer* GetLocalPlayer() const;
	bool IsPlayerController() const override { return true; }
	bool IsLocalController() const override;
	/** Marks the controller as that of a player at this computer. Called before the controller begins play. */
	void SetAsLocalPlayerController() { bIsLocalPlayerController = true; }
	/** Called each frame, on local controllers only. */
	virtual void PlayerTick(float deltaTime);
	/** Called when the player has left. The base function destroys the pawn. */
	virtual void PawnLeavingGame();
	/** Returns true if the controller destroys itself after its connection was closed. Otherwise the engine destroys it. */
	virtual bool DestroyNetworkActorHandled();
	APawn* GetPawnOrSpectator() const;
	/** Gives the player a spectator pawn until the player gets a normal pawn. */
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

	/**
	 * Returns the camera manager's view. Without a camera manager, returns the view from the view target's eyes. Also works on the server
	 * for remote players.
	 */
	void GetPlayerViewPoint(FVector& outLocation, FRotator& outRotation) const override;
	AActor* GetViewTarget() const override;
	virtual void SetViewTarget(AActor* viewTarget, FViewTargetTransitionParams transition = FViewTargetTransitionParams());
	virtual void UpdateRotation(float deltaTime);
	/** Sets the player's view rotation from the server. */
	UFUNCTION(Client, Reliable)
	void ClientSetRotation(FRotator NewRotation);
	virtual void ClientSetRotation_Implementation(FRotator NewRotation) { SetControlRotation(NewRotation); }
	virtual void GetAudioListenerPosition(FVector& outLocation, FVector& outFront, FVector& outRight) const;
	void GetViewportSize(int32& outX, int32& outY) const;
	/** Sends the client's camera location to the server. */
	UFUNCTION(Server, Unreliable, WithValidation)
	void ServerUpdateCamera(FVector_NetQuantize CamLoc, int32 CamPitchAndYaw);
	virtual void ServerUpdateCamera_Implementation(FVector_NetQuantize CamLoc, int32 CamPitchAndYaw);
	virtual bool ServerUpdateCamera_Validate(FVector_NetQuantize CamLoc, int32 CamPitchAndYaw) { return true; }
	virtual void SetCinematicMode(bool cinematic, bool hidePlayer, bool affectsHUD, bool affectsMovement, bool affectsTurning);

	/** May be null. */
	UPROPERTY()
	TObjectPtr<APlayerCameraManager> PlayerCameraManager;
	UPROPERTY()
	TSubclassOf<APlayerCameraManager> PlayerCameraManagerClass;
	/** Mouse and stick input since the last rotation update. */
	FRotator RotationInput = FRotator::ZeroRotator;

	// ---- Input and HUD (PlayerControllerInput.cpp in Engine/UI) ----

	/** Creates the input component. Called only for local controllers. Subclasses add their bindings here. */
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
	/** Returns null on the server for remote players. */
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
	/** Creates the cheat manager if the game mode allows cheats or `force` is true. Keeps an existing one. */
	virtual void AddCheats(bool force = false);
	/** Runs a console command and returns its output. Runs on the calling computer, which may be the server. */
	virtual FString ConsoleCommand(const FString& command, bool writeToLog = true);

	/** Shows a text to the player. */
	UFUNCTION(Client, Reliable)
	void ClientMessage(const FString& S, FName Type = NAME_None, float MsgLifeTime = 0.f);
	virtual void ClientMessage_Implementation(const FString& S, FName Type, float MsgLifeTime);
	/** Returns the latest messages that this player has received, oldest first. Empty on the server for remote players. */
	const TArray<FString>& GetShownMessages() const { return ShownMessages; }

	// ---- Connection and travel (PlayerControllerNetwork.cpp in Engine/Net) ----

	/** Server: connection to the player's client. Client: connection to the server. Null for the host's own player. */
	UNetConnection* GetNetConnection() const override;
	virtual void OnNetCleanup(UNetConnection* connection);
	/** Server: returns true if this remote call from the player's client may run. Not used for the server's own calls. */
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
	/** Pawn that the player controls, as last confirmed by the player's client. Set on the server and on that client. */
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
	/** Processes the input since the last frame (PlayerControllerInput.cpp in Engine/UI). */
	void TickPlayerInput(float deltaTime, bool gamePaused);
	void StopSpectating();

	/** Input components that receive the player's input, lowest priority first. */
	TArray<TWeakObjectPtr<UInputComponent>> CurrentInputStack;

private:
	UPROPERTY()
	TObjectPtr<ASpectatorPawn> SpectatorPawn;
	TArray<FString> ShownMessages;
	uint8 bIsLocalPlayerController : 1 = false;
	/** True if the server has assigned a pawn that this client has not received yet. */
	uint8 bWaitsForPawn : 1 = false;
};
