#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPRemoteCallObject.generated.h"

class AActor;
class AQPCharacterPlayer;
class AQPGameMode;
class AQPGameState;
class AQPPlayerController;

/**
 * Lets a client ask the server for something that concerns an object which is not its own, e.g. a building. Each feature has its
 * class with its calls, and each player an object of it:
 *
 *	controller->GetRemoteCallObjectOfClass<UQPRecipeRCO>()->Server_RequestAllRecipeUpdate(0);
 *
 * The calls travel on the player's own connection. A class needs a replicated member of its own, so that its objects are sent.
 */
UCLASS(Abstract, Within = QPPlayerController)
class VARNHOLT_API UQPRemoteCallObject : public UObject
{
	GENERATED_BODY()
public:
	/** That of the player at this machine. Null without one, and until it has arrived. */
	template <typename T>
	static T* FindLocal(const UWorld* world)
	{
		return static_cast<T*>(FindLocalOfClass(world, T::StaticClass()));
	}

	/** Null for the class's defaults. */
	UFUNCTION(BlueprintPure)
	AQPPlayerController* GetOwnerPlayerController() const;
	UFUNCTION(BlueprintPure)
	AQPGameState* GetGameState() const;

	/** Null while the player has no body. */
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetOwnerPlayerCharacter() const;
	/** Whether the player lives and is near enough to that building to aim the build gun at it. */
	bool IsInReachOfBuildGun(const AActor* building) const;
	/** Asked of the class's defaults: whether players in such a world get an object of it. */
	virtual bool ShouldRegisterRemoteCallObject(const AQPGameMode* gameMode) const;

	FPrimaryAssetId GetPrimaryAssetId() const override;
	bool IsSupportedForNetworking() const override { return true; }
	int32 GetFunctionCallspace(UFunction* function, FFrame* stack) override;
	bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack) override;

private:
	static UQPRemoteCallObject* FindLocalOfClass(const UWorld* world, TSubclassOf<UQPRemoteCallObject> type);
};
