#pragma once

#include "GameFramework/PlayerController.h"
#include "Player/QPServerCall.h"
#include "UObject/ScriptInterface.h"
#include "QPPlayerControllerBase.generated.h"

class ACharacter;
class AQPAdminInterface;
class IQPSaveManagerInterface;
class UQPCheatManager;
struct FPlayerPresenceState;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FQPOnControllerInputChanged);

/** What all player controllers of the game have in common, in menus too. */
UCLASS()
class VARNHOLT_API AQPPlayerControllerBase : public APlayerController
{
	GENERATED_BODY()
public:
	AQPPlayerControllerBase();
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void ClientRestart_Implementation(APawn* NewPawn) override;

	// Administration.

	/** A console command on the server, for those who may. */
	UFUNCTION(Exec)
	void Admin(const FString& command);
	UFUNCTION(Server, Reliable)
	void Server_Admin(const FString& command);
	AQPAdminInterface* GetAdminInterface() const { return mAdminInterface; }
	/**
	 * Server, for the game session, which decides. This is where the right comes from: the mark on the player's state, the interface above,
	 * and cheats where the host allows them.
	 */
	void OnAdminRightsGranted();
	void OnAdminRightsRevoked();
	void AddCheats(bool force = false) override;
	/** On the server and the player's own machine. Null where cheats are not allowed. */
	UQPCheatManager* GetCheatManager() const { return mReplicatedCheatManager; }

	// Input.

	/** Of the mouse; 1 moves the view as far as the hand. It is remembered. */
	UFUNCTION(BlueprintCallable)
	void SetMouseSensitivity(float newSense);
	UFUNCTION(BlueprintPure)
	float GetMouseSensitivity() const { return GetMouseSensitivityX(); }
	UFUNCTION(BlueprintPure)
	float GetMouseSensitivityX() const;
	UFUNCTION(BlueprintPure)
	float GetMouseSensitivityY() const;
	// What the game comes with.
	UFUNCTION(BlueprintPure)
	float GetDefaultMouseSensitivity() const { return GetDefaultMouseSensitivityX(); }
	UFUNCTION(BlueprintPure)
	float GetDefaultMouseSensitivityX() const;
	UFUNCTION(BlueprintPure)
	float GetDefaultMouseSensitivityY() const;
	/** Nothing stays held after this. */
	UFUNCTION(BlueprintCallable)
	void FlushPressedKeys() override;
	/** Only the mouse buttons. */
	UFUNCTION(BlueprintCallable)
	void FlushMouseKeys();
	/** What the player has to press for it: the name of a key that players may change. A gamepad's key is not asked for. */
	UFUNCTION(BlueprintPure)
	FText GetKeyNameForAction(FName inAction, bool getGamepadKey = false) const;
	UFUNCTION(BlueprintPure)
	FText GetKeyNameForUseAction() const;
	/** What the player used last, as content reports it. */
	UFUNCTION(BlueprintPure)
	bool GetIsUsingGamepad() const { return mIsUsingGamepad; }
	UFUNCTION(BlueprintCallable)
	void SetIsUsingGamepad(bool isUsingGamepad) { mIsUsingGamepad = isUsingGamepad; }
	/** Among scripts: whoever changes what keys do tells the others. */
	UPROPERTY(BlueprintAssignable, BlueprintCallable)
	FQPOnControllerInputChanged OnInputChanged;

	// The line to the server.

	bool MayCall(const UFunction& function, const void* parameters) override;
	/** Server: what this player has asked for lately. */
	FServerCallLedger& GetServerCallLedger() { return mServerCallLedger; }
	UFUNCTION(Server, Reliable)
	void Server_UpdateCappedBandwidth(int32 cap);
	UFUNCTION(Client, Reliable)
	void Client_UpdateCappedBandwidth(int32 cap);

	// Saves: those of this machine, and those of the game that is played, which a client cannot manage.

	UFUNCTION(BlueprintPure)
	TScriptInterface<IQPSaveManagerInterface> GetLocalSaveManager() const;
	UFUNCTION(BlueprintPure)
	TScriptInterface<IQPSaveManagerInterface> GetMostRelevantSaveManager() const;

	// The player's body.

	virtual void OnControlledCharacterDied(ACharacter* character);
	virtual void OnControlledCharacterRevived(ACharacter* character);

	/** What friends see, for services that know more than a line of text. False when there is nothing to tell. */
	virtual bool GetPresenceState(FPlayerPresenceState& out_state) const { return false; }
	/** The line of text. */
	UFUNCTION(BlueprintNativeEvent)
	FString GetPresenceString() const;
	virtual FString GetPresenceString_Implementation() const;

protected:
	/** Whether the player can move. */
	void EnablePlayerInput(bool enable);

private:
	UFUNCTION()
	void OnMouseSensitivityUpdated(FString cvar);

	UPROPERTY(Replicated)
	TObjectPtr<AQPAdminInterface> mAdminInterface;
	UPROPERTY(Replicated)
	TObjectPtr<UQPCheatManager> mReplicatedCheatManager;
	FServerCallLedger mServerCallLedger;
	bool mPlayerInputEnabled = true;
	bool mIsUsingGamepad = false;
};
