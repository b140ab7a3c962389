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

/** By what players steer the interface. */
UENUM(BlueprintType)
enum class EInputDeviceMode : uint8
{
	InputDeviceMode_MouseAndKeyboardAndGamepad,
	InputDeviceMode_MouseAndKeyboard,
	InputDeviceMode_Gamepad
};

/** How far somebody is who joins a session. */
UENUM(BlueprintType)
enum class EJoinSessionState : uint8
{
	JSS_NotJoiningSession,
	JSS_WaitingForLoginToComplete,
	JSS_QueryingHostsId,
	JSS_DestroyingOldSession,
	JSS_ConnectingToHost
};

/** Who joins which session. */
USTRUCT()
struct VARNHOLT_API FOnJoinSessionData
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<ULocalPlayer> LocalPlayer;
	FOnlineSessionSearchResult SearchResult;
	EJoinSessionState State = EJoinSessionState::JSS_NotJoiningSession;
};

/** A failure of the connection, as it is shown. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPGameNetworkErrorMsg
{
	GENERATED_BODY()

	/** An ENetworkFailure; none of them for no failure. */
	UPROPERTY(BlueprintReadWrite)
	uint8 errorType = 255;
	UPROPERTY(BlueprintReadWrite)
	FString errorMsg = TEXT("No errors");
};

/** Content that did not come with the game. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPModPackage
{
	GENERATED_BODY()

	/** Where it stands among the content: "/Name/". */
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

/** The key with which this machine is about to join a server, and the token that stands for it in the URL. */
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
 * What outlives all maps: errors that wait to be shown, which device players use, and the answers about encrypted connections.
 *
 * Game thread.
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

	// Joining a session that was found.

	/** False when there is nothing to join, or nobody who could. What happens then, players see. */
	bool JoinSession(ULocalPlayer* player, const FOnlineSessionSearchResult& result) override;
	/** Nobody joins any more, for good or ill. */
	void OnJoinSessionComplete();
	UFUNCTION(BlueprintPure)
	EJoinSessionState GetCurrentJoinSessionState() const { return mJoinSessionData.State; }
	UPROPERTY(BlueprintAssignable)
	FOnJoinSessionStateChanged mOnJoinSessionStateUpdated;

	// Errors for players. The newest is shown first; each waits until somebody takes it.

	/** Leaves the game at once when the error says so. */
	void PushError(TSubclassOf<UQPErrorMessage> errorMessage);
	UQPErrorMessage* GetNextError();
	UQPErrorMessage* PeekNextError() const;
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static void PushError(UObject* worldContext, TSubclassOf<UQPErrorMessage> errorMessage);
	UFUNCTION(BlueprintCallable, meta = (WorldContext = "worldContext"))
	static UQPErrorMessage* GetNextError(UObject* worldContext);
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static UQPErrorMessage* PeekNextError(UObject* worldContext);

	// Failures of connections, oldest first.

	/** False when there is none. */
	UFUNCTION(BlueprintCallable)
	bool GetLatestNetworkError(FQPGameNetworkErrorMsg& msg) const;
	/** True while others wait. */
	UFUNCTION(BlueprintCallable)
	bool PopLatestNetworkError();

	// Encrypted connections: a server's keys are its own module's business.

	void ReceivedNetworkEncryptionToken(const FString& token, const FOnEncryptionKeyResponse& delegate) override;
	void ReceivedNetworkEncryptionAck(const FOnEncryptionKeyResponse& delegate) override;
	EEncryptionFailureAction ReceivedNetworkEncryptionFailure(UNetConnection* connection) override;
	void SetPendingConnectionEncryptionData(const FQPPendingConnectionEncryptionData& data) { mPendingEncryption = data; }
	/** Null without a module for dedicated servers. */
	IQPDedicatedServerInterface* GetDedicatedServerInterface() const;

	// Input devices.

	void SetInputDeviceMode(EInputDeviceMode mode);
	/** False where there is no such variable. */
	bool GetConsoleVariableBool(const FString& name) const;
	/** Counts more than whatever has set it before. */
	void SetConsoleVariable(const FString& name, bool value);
	EInputDeviceMode GetInputDeviceMode() const { return mInputDeviceMode; }
	UFUNCTION(BlueprintPure)
	EInputDeviceType GetActiveInputDeviceType() const;
	/** Calls at once, then with every change. */
	UFUNCTION(BlueprintCallable)
	void AddAndCallDeviceTypeChangedCallback(const FQPInputDeviceTypeChangedDelegate& delegate);

	// What the players let the developers know, and what they added (QPGameInstanceTelemetry.cpp).

	/** Null unless the player agreed to it. */
	static UMetrovane* GetTelemetryInstanceFromWorld(const UWorld* world);
	/** Looks anew for content that did not come with the game. False when there is none. */
	UFUNCTION(BlueprintCallable)
	bool FindModPackages();
	UFUNCTION(BlueprintCallable)
	void SubmitNetModeTelemetry(UWorld* world);

	/** Whether the module by which players load mods is there. */
	bool IsModLoaderLoaded() const;

	// What the game remembers: for ever, and for this run.

	UQPSaveSystem* GetSaveSystem() const { return mSaveSystem; }
	UFUNCTION(BlueprintPure)
	UQPMusicManager* GetMusicManager() const { return mMusicManager; }
	UFUNCTION(BlueprintPure)
	UQPLocalPersistenceStore* GetLocalPersistenceStore() const { return mLocalPersistenceStore; }

	/** Whoever plays for the first time is greeted, once. */
	UFUNCTION(BlueprintPure)
	bool ShouldShowAlphaInfoScreen() const;
	UFUNCTION(BlueprintCallable)
	void SetHasSeenAlphaInfoScreen();

	/** Made at the first question. Null when content has none. */
	UQPDebugOverlayWidget* GetDebugOverlayWidget();

	/** The interface's focus has moved, and everything has settled. */
	UPROPERTY(BlueprintAssignable)
	FQPOnFocusChanged mOnFocusChangedDelegate;
	/** What keys do has changed, although the focus has not. */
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
	/** The module by which players load mods, if there is one. */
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
