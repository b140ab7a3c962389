#pragma once

#include "Decor/Signs/QPPrefabSignData.h"
#include "Player/QPRemoteCallObject.h"
#include "QPSignDataRemoteCallObject.generated.h"

/** Brings what signs show to a player's machine, and what the player writes to the server. */
UCLASS()
class VARNHOLT_API UQPSignDataRemoteCallObject : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Client: the player has made this of what was there before. */
	void SendSignData(AQPBuildableWidgetSign* sign, const FPrefabSignData& before, const FPrefabSignData& signData);

	UFUNCTION(Server, Reliable)
	void Server_RequestSignData(FSignRPC_Data data);
	UFUNCTION(Client, Reliable)
	void Client_RequestSignDataResponse(FSignRPC_Data data);
	/** Only what the sign's window offers, and within reach of the hand. */
	UFUNCTION(Server, Reliable)
	void Server_SetSignData(FClientSetSignData data);

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPSignDataRemoteCallObject = false;
};
