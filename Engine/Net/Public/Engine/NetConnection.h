#pragma once

#include "Engine/Player.h"
#include "NetConnection.generated.h"

class AActor;
class UNetDriver;
class UPackageMap;

/** A line to another machine, and on the server the player at its other end. */
UCLASS(Abstract, Config = Engine, Transient, Within = NetDriver)
class ENGINE_API UNetConnection : public UPlayer
{
	GENERATED_BODY()

public:
	/** The text reaches the other side first. Controller and pawn stay valid until the running call has returned. */
	virtual void Close(int32 result = 0, const FString& text = FString());
	bool IsClosed() const { return bClosed; }
	UNetDriver* GetDriver() const;
	AActor* GetViewTarget() const { return ViewTarget; }
	FString LowLevelGetRemoteAddress(bool appendPort = false) const;

	/** Null until the player has logged in. */
	UPROPERTY()
	TObjectPtr<AActor> OwningActor;
	UPROPERTY()
	TObjectPtr<AActor> ViewTarget;
	UPROPERTY()
	TObjectPtr<UPackageMap> PackageMap;
	/** Seconds, one way there and back. */
	float AvgLag = 0.f;
	/** What the client said when it came. */
	FString RequestURL;

protected:
	bool bClosed = false;
};
