#pragma once

#include "Interface/QPInteractWidget.h"
#include "SampleWindow.generated.h"

class USampleRequests;

/**
 * Window of an object that a player has opened. While the window is open, the server accepts the player's changes to the object.
 *
 * Closes itself if the object is destroyed or out of reach, or if another player has opened it first.
 */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleWindow : public UQPInteractWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeTick(const FGeometry& geometry, float deltaTime) override;
	void NativeDestruct() override;

	UFUNCTION(BlueprintCallable)
	void Close();

	/** Shows an error message to the player. */
	void Tell(const FString& message);

protected:
	/** Returns true once the server has opened the object for this player. Until then, its replicated values may be outdated. */
	bool IsOpen() const;

private:
	USampleRequests* GetRequests() const;

	/** True if the window was opened for a building or other usable object, false if it concerns only the player or a tool. */
	bool bIsOfThing = false;
	bool bWasOpened = false;
	/** True while IsOpen() may still refer to the last time that this object was open. */
	bool bIsOutdated = false;
	float SecondsOpen = 0.f;
};

/** Covers the screen until the player can see the world. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleRespawnScreen : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeTick(const FGeometry& geometry, float deltaTime) override;

private:
	UFUNCTION()
	void Close();

	bool bIsRespawning = false;
};
