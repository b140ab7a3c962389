#include "Decor/Signs/QPSignDataRemoteCallObject.h"

#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "Decor/Signs/QPSignSubsystem.h"
#include "Net/Replication.h"
#include "Player/QPServerCall.h"

void UQPSignDataRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPSignDataRemoteCallObject, mForceNetField_UQPSignDataRemoteCallObject, COND_InitialOnly);
}

void UQPSignDataRemoteCallObject::SendSignData(AQPBuildableWidgetSign* sign, const FPrefabSignData& signData)
{
	FClientSetSignData data;
	data.Sign = sign;
	data.SignData = signData;
	Server_SetSignData(data);
	if (AQPSignSubsystem* const signs = AQPSignSubsystem::Get(GetWorld()))
	{
		signs->NotifySignEdited(sign);
	}
}

// Clients send about two of these requests per second.
QP_SERVER_CALL(UQPSignDataRemoteCallObject, Server_RequestSignData).EvenDead().FromAfar().PerSecond(3);
void UQPSignDataRemoteCallObject::Server_RequestSignData_Implementation(FSignRPC_Data data)
{
	// Always sends an answer, even an empty one, because the client waits for it.
	data.bIsResponse = true;
	data.SignToDataMap.Empty();
	data.Signs.RemoveAll([](const AQPBuildableWidgetSign* sign) { return !IsValid(sign); });
	Client_RequestSignDataResponse(data);
}

void UQPSignDataRemoteCallObject::Client_RequestSignDataResponse_Implementation(FSignRPC_Data data)
{
	if (AQPSignSubsystem* const signs = AQPSignSubsystem::Get(GetWorld()))
	{
		signs->OnClientDataReceived(data);
	}
}

QP_SERVER_CALL(UQPSignDataRemoteCallObject, Server_SetSignData)
	.MaxText(FPrefabSignData::MaxTextLength)
	.MaxEntries(2 * FPrefabSignData::MaxElements)
	.PerSecond(10);
void UQPSignDataRemoteCallObject::Server_SetSignData_Implementation(FClientSetSignData data)
{
	if (IQPDismantleInterface::IsStillThere(data.Sign))
	{
		data.Sign->AcceptPlayersData(data.SignData);
		data.Sign->SetPrefabSignData(data.SignData);
	}
}
