#pragma once

#include "Interface/QPInteractWidget.h"
#include "SampleRequests.h"
#include "SampleWindow.generated.h"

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

	/** Returns the remote call object through which the window sends requests to the server. Null until it is replicated. */
	template <typename T = USampleRequests>
	T* Ask() const
	{
		return static_cast<T*>(FindRequests(T::StaticClass()));
	}

protected:
	/** Returns true once the server has opened the object for this player. Until then, its replicated values may be outdated. */
	bool IsOpen() const;

private:
	/** Asks the player controller, because the character has none for a moment while the player gets out of a vehicle. */
	UQPRemoteCallObject* FindRequests(TSubclassOf<UQPRemoteCallObject> type) const;
	/** Returns true if the object exists, and the player can reach it. */
	bool IsAtHand() const;
	/** Returns true if the server has reported that the player has the object open. */
	bool HasServerOpened() const;

	/** True if the window was opened for a building or other usable object, false if it concerns only the player or a tool. */
	bool bIsOfThing = false;
	bool bWasOpened = false;
	/** Seconds since the server last had the object open for this player, or since the window appeared. */
	float SecondsWaiting = 0.f;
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
