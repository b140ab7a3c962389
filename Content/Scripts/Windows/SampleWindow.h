#pragma once

#include "Interface/QPInteractWidget.h"
#include "SampleWindow.generated.h"

class USampleRequests;

/**
 * The window of something that a player has open: while it is on the screen, the server lets the player move and set what is there.
 *
 * It closes by itself when that ends: another player was first, or the thing is gone or has driven away.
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

	/** What did not work, for the player to read. */
	void Tell(const FString& message);

protected:
	/** The server has let the player in. Before that, this machine knows only how the thing was when somebody here last looked. */
	bool IsOpen() const;

private:
	USampleRequests* GetRequests() const;

	/** Others are about the player alone, or a tool in the player's hand. */
	bool bIsOfThing = false;
	bool bWasOpened = false;
	float SecondsOpen = 0.f;
};

/** Stands before everything until the player can see the world. */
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
