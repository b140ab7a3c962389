#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPRemoteCallObject.generated.h"

class AQPCharacterPlayer;
class AQPGameMode;
class AQPGameState;
class AQPPlayerController;

/**
 * Lets a client call the server for an object that it does not own, for example a building. Each feature has its own subclass with its
 * calls, and each player has one object of each subclass:
 *
 *	controller->GetRemoteCallObjectOfClass<UQPRecipeRCO>()->Server_RequestAllRecipeUpdate(0);
 *
 * The calls are sent through the player's own connection. A class needs at least one replicated member, otherwise its objects are not sent.
 */
UCLASS(Abstract, Within = QPPlayerController)
class VARNHOLT_API UQPRemoteCallObject : public UObject
{
	GENERATED_BODY()
public:
	/** Null if there is no local player, or if the object has not been replicated yet. */
	template <typename T>
	static T* FindLocal(const UWorld* world)
	{
		return static_cast<T*>(FindLocalOfClass(world, T::StaticClass()));
	}

	/** Null for the class default object. */
	UFUNCTION(BlueprintPure)
	AQPPlayerController* GetOwnerPlayerController() const;
	UFUNCTION(BlueprintPure)
	AQPGameState* GetGameState() const;

	/** Null while the player has no character. */
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetOwnerPlayerCharacter() const;
	/** Called on the class default object. Returns true if players in this game mode get an object of this class. */
	virtual bool ShouldRegisterRemoteCallObject(const AQPGameMode* gameMode) const;

	FPrimaryAssetId GetPrimaryAssetId() const override;
	bool IsSupportedForNetworking() const override { return true; }
	int32 GetFunctionCallspace(UFunction* function, FFrame* stack) override;
	bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack) override;

private:
	static UQPRemoteCallObject* FindLocalOfClass(const UWorld* world, TSubclassOf<UQPRemoteCallObject> type);
};
