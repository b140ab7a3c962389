#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "CheatManager.generated.h"

class APlayerController;
class UCheatManager;

/** Adds console lines to a cheat manager. */
UCLASS(Abstract, Within = CheatManager)
class ENGINE_API UCheatManagerExtension : public UObject
{
	GENERATED_BODY()

public:
	APlayerController* GetPlayerController() const;
	UWorld* GetWorld() const override;
	virtual void AddedToCheatManager() {}
};

/** Console lines that cheat. Lies below the controller of the player who may use them. */
UCLASS(Blueprintable, Within = PlayerController)
class ENGINE_API UCheatManager : public UObject
{
	GENERATED_BODY()

public:
	virtual void InitCheatManager() {}
	/** Asks the extensions as well. */
	bool ProcessConsoleExec(const TCHAR* line, FOutputDevice& output, UObject* executor) override;
	void AddCheatManagerExtension(UCheatManagerExtension* extension);
	/** `goString` is a console line that restores the view. */
	void BugItStringCreator(FVector viewLocation, FRotator viewRotation, FString& goString, FString& locString);
	/** Null on the class's default object. */
	APlayerController* GetOuterAPlayerController() const;
	UWorld* GetWorld() const override;

	UFUNCTION(Exec)
	virtual void BugItGo(float X, float Y, float Z, float Pitch, float Yaw, float Roll);

protected:
	UPROPERTY(Transient)
	TArray<TObjectPtr<UCheatManagerExtension>> CheatManagerExtensions;
};
