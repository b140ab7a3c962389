#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "CheatManager.generated.h"

class APlayerController;
class UCheatManager;

/** Adds console commands to a cheat manager. */
UCLASS(Abstract, Within = CheatManager)
class ENGINE_API UCheatManagerExtension : public UObject
{
	GENERATED_BODY()

public:
	APlayerController* GetPlayerController() const;
	UWorld* GetWorld() const override;
	virtual void AddedToCheatManager() {}
};

/** Console commands for cheating. Exists within the controller of a player who may use them. */
UCLASS(Blueprintable, Within = PlayerController)
class ENGINE_API UCheatManager : public UObject
{
	GENERATED_BODY()

public:
	virtual void InitCheatManager() {}
	/** Runs a command of this manager or of its extensions. */
	bool ProcessConsoleExec(const TCHAR* line, FOutputDevice& output, UObject* executor) override;
	void AddCheatManagerExtension(UCheatManagerExtension* extension);
	/** Writes the view as a readable text to `locString`. Writes a console command that restores the view to `goString`. */
	void BugItStringCreator(FVector viewLocation, FRotator viewRotation, FString& goString, FString& locString);
	/** Returns null for the class default object. */
	APlayerController* GetOuterAPlayerController() const;
	UWorld* GetWorld() const override;

	UFUNCTION(Exec)
	virtual void BugItGo(float X, float Y, float Z, float Pitch, float Yaw, float Roll);

protected:
	UPROPERTY(Transient)
	TArray<TObjectPtr<UCheatManagerExtension>> CheatManagerExtensions;
};
