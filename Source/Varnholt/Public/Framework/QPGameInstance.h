#pragma once

#include "Engine/GameInstance.h"
#include "InputCoreTypes.h"
#include "Net/EncryptionKeyResponse.h"
#include "OnlineSessionSettings.h"
#include "UObject/ScriptDelegates.h"
#include "QPGameInstance.generated.h"

class IQPDedicatedServerInterface;
class UMetrovane;
class UNetDriver;
class UQPDebugOverlayWidget;
class UQPErrorMessage;
class UQPLocalPersistenceStore;
class UQPMusicManager;
class UQPSaveSystem;

/** Devices with which players control the UI. */
UENUM(BlueprintType)
enum class EInputDeviceMode : uint8
{
	InputDeviceMode_MouseAndKeyboardAndGamepad,
	InputDeviceMode_MouseAndKeyboard,
	InputDeviceMode_Gamepad
};

UENUM(BlueprintType)
enum class EJoinSessionState : uint8
{
	JSS_NotJoiningSession,
	JSS_WaitingForLoginToComplete,
	JSS_QueryingHostsId,
	JSS_DestroyingOldSession,
	JSS_ConnectingToHost
};

USTRUCT()
struct VARNHOLT_API FOnJoinSessionData
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<ULocalPlayer> LocalPlayer;
	FOnlineSessionSearchResult SearchResult;
	EJoinSessionState State = EJoinSessionState::JSS_NotJoiningSession;
};

/** A network error as it is shown to players. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPGameNetworkErrorMsg
{
	GENERATED_BODY()

	/** Value of ENetworkFailure, or 255 if there was no failure. */
	UPROPERTY(BlueprintReadWrite)
	uint8 errorType = 255;
	UPROPERTY(BlueprintReadWrite)
	FString errorMsg = TEXT("No errors");
};

/** A content package that is not part of the game. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPModPackage
{
	GENERATED_BODY()

	/** Root path of the package's content, in the form "/Name/". */
	UPROPERTY(BlueprintReadOnly)
	FName ModPath;
	UPROPERTY(BlueprintReadOnly)
	bool HasQPMods = false;
	UPROPERTY(BlueprintReadOnly)
	FString Author;
	UPROPERTY(BlueprintReadOnly)
	FString Version;
	UPROPERTY(BlueprintReadOnly)
	FString Description;
};

/** Encryption key for the next connection to a server, and the token that represents it in the URL. */
struct FQPPendingConnectionEncryptionData
{
	FString EncryptionToken;
	FEncryptionData EncryptionData;
};

DECLARE_DYNAMIC_DELEGATE_OneParam(FQPInputDeviceTypeChangedDelegate, EInputDeviceType, newDeviceType);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FQPOnActiveInputDeviceTypeChanged, EInputDeviceType, newDeviceType);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnNewError);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FQPOnFocusChanged);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FQPKeyHintsChanged);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnJoinSessionStateChanged, EJoinSessionState, newState);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnNetworkErrorRecieved, uint8, errorType, FString, errorMsg);

/**
 * Data that outlives a map change: pending error messages, the active input device, and data for encrypted connections.
 *
 * Game thread only.
 */
UCLASS(Config = Game)
class VARNHOLT_API UQPGameInstance : public UGameInstance
{
	GENERATED_BODY()

public:
	void Init() override;
	void Shutdown() override;
	TSubclassOf<AGameModeBase> OverrideGameModeClass(TSubclassOf<AGameModeBase> gameModeClass, const FString& mapName,
		const FString& options, const FString& portal) const override;
	void StartGameInstance() override;
	void LoadComplete(const float loadTime, const FString& mapName) override;
	TSubclassOf<UOnlineSession> GetOnlineSessionClass() override;

	// Joining a session that was found

	/** Returns false if the session or the player's ID is not valid. Later errors are only shown to the player. */
	bool JoinSession(ULocalPlayer* player, const FOnlineSessionSearchResult& result) override;
	/** Called when joining has ended, successfully or not. */
	void OnJoinSessionComplete();
	UFUNCTION(BlueprintPure)
	EJoinSessionState GetCurrentJoinSessionState() const { return mJoinSessionData.State; }
	UPROPERTY(BlueprintAssignable)
	FOnJoinSessionStateChanged mOnJoinSessionStateUpdated;

	// Error messages. The newest is shown first. Each message waits until GetNextError() takes it

	/** Adds an error message. Ends the game immediately if the error requires this. */
	void PushError(TSubclassOf<UQPErrorMessage> errorMessage);
	UQPErrorMessage* GetNextError();
	UQPErrorMessage* PeekNextError() const;
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void PushError(UObject* worldContext, TSubclassOf<UQPErrorMessage> errorMessage);
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static UQPErrorMessage* GetNextError(UObject* worldContext);
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static UQPErrorMessage* PeekNextError(UObject* worldContext);

	// Network errors, oldest first

	/** Despite its name, gets the oldest error. Returns false if there is none. */
	UFUNCTION(BlueprintCallable)
	bool GetLatestNetworkError(FQPGameNetworkErrorMsg& msg) const;
	/** Removes the oldest error. Returns true if there are more errors. */
	UFUNCTION(BlueprintCallable)
	bool PopLatestNetworkError();

	// Encrypted connections. The module for dedicated servers manages the keys of a server

	void ReceivedNetworkEncryptionToken(const FString& token, const FOnEncryptionKeyResponse& delegate) override;
	void ReceivedNetworkEncryptionAck(const FOnEncryptionKeyResponse& delegate) override;
	EEncryptionFailureAction ReceivedNetworkEncryptionFailure(UNetConnection* connection) override;
	void SetPendingConnectionEncryptionData(const FQPPendingConnectionEncryptionData& data) { mPendingEncryption = data; }
	/** Null if there is no module for dedicated servers. */
	IQPDedicatedServerInterface* GetDedicatedServerInterface() const;

	// Input devices

	void SetInputDeviceMode(EInputDeviceMode mode);
	/** Returns false if there is no such variable. */
	bool GetConsoleVariableBool(const FString& name) const;
	/** Sets the variable. The value has priority over values from all other sources, such as configuration files. */
	void SetConsoleVariable(const FString& name, bool value);
	EInputDeviceMode GetInputDeviceMode() const { return mInputDeviceMode; }
	UFUNCTION(BlueprintPure)
	EInputDeviceType GetActiveInputDeviceType() const;
	/** Calls the delegate immediately, and then at every change. */
	UFUNCTION(BlueprintCallable)
	void AddAndCallDeviceTypeChangedCallback(const FQPInputDeviceTypeChangedDelegate& delegate);

	// Telemetry and mods (QPGameInstanceTelemetry.cpp)

	/** Null unless the player has agreed to telemetry. */
	static UMetrovane* GetTelemetryInstanceFromWorld(const UWorld* world);
	/** Updates ModPackages, the list of installed mods. Returns false if there are none. */
	UFUNCTION(BlueprintCallable)
	bool FindModPackages();
	UFUNCTION(BlueprintCallable)
	void SubmitNetModeTelemetry(UWorld* world);

	bool IsModLoaderLoaded() const;

	// Objects that exist as long as the game instance

	UQPSaveSystem* GetSaveSystem() const { return mSaveSystem; }
	UFUNCTION(BlueprintPure)
	UQPMusicManager* GetMusicManager() const { return mMusicManager; }
	UFUNCTION(BlueprintPure)
	UQPLocalPersistenceStore* GetLocalPersistenceStore() const { return mLocalPersistenceStore; }

	/** Returns true until the player has seen the info screen, which appears when the game is started for the first time. */
	UFUNCTION(BlueprintPure)
	bool ShouldShowAlphaInfoScreen() const;
	UFUNCTION(BlueprintCallable)
	void SetHasSeenAlphaInfoScreen();

	/** Returns the widget of the debug overlay, and creates it on the first call. Null if no widget class is set. */
	UQPDebugOverlayWidget* GetDebugOverlayWidget();

	/** Called in the next tick after the UI focus has moved. */
	UPROPERTY(BlueprintAssignable)
	FQPOnFocusChanged mOnFocusChangedDelegate;
	/** Called when the key hints on the screen have to be updated, although the focus has not changed. */
	UPROPERTY(BlueprintAssignable)
	FQPKeyHintsChanged mOnKeyHintsChanged;
	UPROPERTY(BlueprintAssignable)
	FOnNewError mOnNewError;
	UPROPERTY(BlueprintAssignable)
	FOnNetworkErrorRecieved mOnNetworkErrorRecieved;
	UPROPERTY(BlueprintAssignable)
	FQPOnActiveInputDeviceTypeChanged mOnActiveInputDeviceTypeChanged;

private:
	void SetJoinSessionState(EJoinSessionState state);
	void ShowLoadingScreen();
	void SendRecievedNetworkErrorOnDelegate(
		UWorld* world, UNetDriver* netDriver, ENetworkFailure::Type failureType, const FString& errorMessage);
	void OnLastInputDeviceTypeChanged(EInputDeviceType type);
	void OnFocusChanged();

	void InitGameAnalytics();
	bool InitTelemetry(const FString& product, const FString& version, const FString& platform, const FString& userId);
	void ShutdownTelemetry();
	void SubmitModTelemetry() const;
	void SubmitGameStartTelemetry() const;

	UPROPERTY()
	TObjectPtr<UQPSaveSystem> mSaveSystem;
	UPROPERTY()
	TObjectPtr<UQPMusicManager> mMusicManager;
	UPROPERTY()
	TObjectPtr<UQPLocalPersistenceStore> mLocalPersistenceStore;
	UPROPERTY()
	TObjectPtr<UQPDebugOverlayWidget> mDebugOverlayWidget;
	UPROPERTY()
	TArray<TObjectPtr<UQPErrorMessage>> mErrorList;
	UPROPERTY(BlueprintReadOnly)
	TArray<FQPModPackage> ModPackages;
	/** Name of the module that loads mods, if there is one. */
	UPROPERTY(Config)
	FName mModLoaderModule;
	UPROPERTY(Transient)
	TObjectPtr<UMetrovane> mTelemetryInstanceObject;
	UPROPERTY(Transient)
	FOnJoinSessionData mJoinSessionData;
	TArray<FQPGameNetworkErrorMsg> mNetworkErrors;
	FQPPendingConnectionEncryptionData mPendingEncryption;
	FDelegateHandle mFocusHandle;
	FDelegateHandle mDeviceTypeHandle;
	FDelegateHandle mPreLoadMapHandle;
	FDelegateHandle mPostLoadMapHandle;
	FDelegateHandle mNetworkFailureHandle;
	bool mHasSeenAlphaInfoScreen = false;
	EInputDeviceMode mInputDeviceMode = EInputDeviceMode::InputDeviceMode_MouseAndKeyboard;
};
