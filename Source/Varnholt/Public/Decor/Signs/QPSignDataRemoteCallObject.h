#pragma once

#include "Decor/Signs/QPPrefabSignData.h"
#include "Player/QPRemoteCallObject.h"
#include "QPSignDataRemoteCallObject.generated.h"

/** Sends the content of signs to a player, and the player's changes to the server. */
UCLASS()
class VARNHOLT_API UQPSignDataRemoteCallObject : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Client only. Sends the content that the player has changed. */
	void SendSignData(AQPBuildableWidgetSign* sign, const FPrefabSignData& signData);

	UFUNCTION(Server, Reliable)
	void Server_RequestSignData(FSignRPC_Data data);
	UFUNCTION(Client, Reliable)
	void Client_RequestSignDataResponse(FSignRPC_Data data);
	/** Ignores values that the sign's window does not offer, and signs that are out of the player's reach. */
	UFUNCTION(Server, Reliable)
	void Server_SetSignData(FClientSetSignData data);

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPSignDataRemoteCallObject = false;
};
