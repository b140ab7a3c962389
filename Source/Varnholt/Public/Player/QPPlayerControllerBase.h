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

/** Base class of all player controllers of the game, also in the main menu. */
UCLASS()
class VARNHOLT_API AQPPlayerControllerBase : public APlayerController
{
	GENERATED_BODY()
public:
	AQPPlayerControllerBase();
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void ClientRestart_Implementation(APawn* NewPawn) override;

	// Administration

	/** Runs a console command on the server. Only for admins. */
	UFUNCTION(Exec)
	void Admin(const FString& command);
	UFUNCTION(Server, Reliable)
	void Server_Admin(const FString& command);
	AQPAdminInterface* GetAdminInterface() const { return mAdminInterface; }
	/** Called on the server after the player has become an admin, or is no longer one. */
	void OnAdminRightsGranted();
	void OnAdminRightsRevoked();
	void AddCheats(bool force = false) override;
	/** Exists on the server and on the player's computer. Null if cheats are not allowed. */
	UQPCheatManager* GetCheatManager() const { return mReplicatedCheatManager; }

	// Input

	/** Sets the factor for mouse movement, and saves it. */
	UFUNCTION(BlueprintCallable)
	void SetMouseSensitivity(float newSense);
	UFUNCTION(BlueprintPure)
	float GetMouseSensitivity() const { return GetMouseSensitivityX(); }
	UFUNCTION(BlueprintPure)
	float GetMouseSensitivityX() const;
	UFUNCTION(BlueprintPure)
	float GetMouseSensitivityY() const;
	UFUNCTION(BlueprintPure)
	float GetDefaultMouseSensitivity() const { return GetDefaultMouseSensitivityX(); }
	UFUNCTION(BlueprintPure)
	float GetDefaultMouseSensitivityX() const;
	UFUNCTION(BlueprintPure)
	float GetDefaultMouseSensitivityY() const;
	/** Releases all pressed keys. */
	UFUNCTION(BlueprintCallable)
	void FlushPressedKeys() override;
	/** Releases the mouse buttons only. */
	UFUNCTION(BlueprintCallable)
	void FlushMouseKeys();
	/** getGamepadKey is ignored. */
	UFUNCTION(BlueprintPure)
	FText GetKeyNameForAction(FName inAction, bool getGamepadKey = false) const;
	UFUNCTION(BlueprintPure)
	FText GetKeyNameForUseAction() const;
	/** True if the player last used a gamepad. Set by Blueprints. */
	UFUNCTION(BlueprintPure)
	bool GetIsUsingGamepad() const { return mIsUsingGamepad; }
	UFUNCTION(BlueprintCallable)
	void SetIsUsingGamepad(bool isUsingGamepad) { mIsUsingGamepad = isUsingGamepad; }
	/** Delegate for Blueprints. C++ code neither calls it nor binds functions to it. */
	UPROPERTY(BlueprintAssignable, BlueprintCallable)
	FQPOnControllerInputChanged OnInputChanged;

	// Connection to the server

	bool MayCall(const UFunction& function, const void* parameters) override;
	/** Server: record of this player's recent calls. */
	FServerCallLedger& GetServerCallLedger() { return mServerCallLedger; }
	UFUNCTION(Server, Reliable)
	void Server_UpdateCappedBandwidth(int32 cap);
	UFUNCTION(Client, Reliable)
	void Client_UpdateCappedBandwidth(int32 cap);

	UFUNCTION(BlueprintPure)
	TScriptInterface<IQPSaveManagerInterface> GetLocalSaveManager() const;
	/** Save manager that saves the current world. Null on clients. */
	UFUNCTION(BlueprintPure)
	TScriptInterface<IQPSaveManagerInterface> GetMostRelevantSaveManager() const;

	virtual void OnControlledCharacterDied(ACharacter* character);
	virtual void OnControlledCharacterRevived(ACharacter* character);

	/** Fills out_state with the status that friends see. Returns false if there is nothing to show. */
	virtual bool GetPresenceState(FPlayerPresenceState& out_state) const { return false; }
	/** Returns the status that friends see of the player, as a text. */
	UFUNCTION(BlueprintNativeEvent)
	FString GetPresenceString() const;
	virtual FString GetPresenceString_Implementation() const;

protected:
	/** Enables or disables only the player's movement input. */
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
