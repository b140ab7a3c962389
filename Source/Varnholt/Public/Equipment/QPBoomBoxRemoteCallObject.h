#pragma once

#include "Equipment/QPBoomBoxPlayer.h"
#include "Player/QPRemoteCallObject.h"
#include "QPBoomBoxRemoteCallObject.generated.h"

/**
 * Remote calls with which players control boom boxes. A player can control the boom box that the player carries, and boom boxes within
 * reach that were put down.
 */
UCLASS()
class VARNHOLT_API UQPBoomBoxRemoteCallObject : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(Server, Reliable)
	void Server_PutBoomBoxDown(AQPBoomBoxPlayer* boomBox, const FTransform& transform);
	UFUNCTION(Server, Reliable)
	void Server_BeginPlaySequence(AQPBoomBoxPlayer* boomBox);
	UFUNCTION(Server, Reliable)
	void Server_BeginStopSequence(AQPBoomBoxPlayer* boomBox);
	UFUNCTION(Server, Reliable)
	void Server_BeginNextSongSequence(AQPBoomBoxPlayer* boomBox);
	UFUNCTION(Server, Reliable)
	void Server_BeginPreviousSongSequence(AQPBoomBoxPlayer* boomBox);
	/** Only accepts tapes that players have unlocked. Null removes the current tape. */
	UFUNCTION(Server, Reliable)
	void Server_BeginChangeTapeSequence(AQPBoomBoxPlayer* boomBox, TSubclassOf<UQPTapeData> tape);
	UFUNCTION(Server, Reliable)
	void Server_BeginTurboBassSequence(AQPBoomBoxPlayer* boomBox);
	UFUNCTION(Server, Reliable)
	void Server_SetRepeatMode(AQPBoomBoxPlayer* boomBox, EBoomBoxRepeatMode mode);
	UFUNCTION(Server, Reliable)
	void Server_SetVolumeNormalized(AQPBoomBoxPlayer* boomBox, float volume);

private:
	bool CanUse(const AQPBoomBoxPlayer* boomBox) const;

	UPROPERTY(Replicated)
	bool mForceNetField_UQPBoomBoxRemoteCallObject = false;
};
