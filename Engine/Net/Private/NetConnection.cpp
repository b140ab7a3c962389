#include "Engine/NetConnection.h"

#include "ClientLine.h"
#include "Engine/NetDriver.h"
#include "GameFramework/PlayerController.h"
#include "NetServer.h"

UNetConnection::UNetConnection(const FObjectInitializer& initializer) : Super(initializer) {}

UNetConnection::~UNetConnection() = default;

UNetDriver* UNetConnection::GetDriver() const
{
	return static_cast<UNetDriver*>(GetOuter());
}

FString UNetConnection::LowLevelGetRemoteAddress(bool appendPort) const
{
	return Line ? Line->Address.ToString(appendPort) : FString();
}

bool UNetConnection::IsOtherEndOf(const UNetConnection& other) const
{
	return this != &other && Line && other.Line && Line->GetSession() == other.Line->GetSession();
}

bool UNetConnection::IsEncrypted() const
{
	return Line->IsEncrypted();
}

void UNetConnection::ReleaseCalls()
{
	Line->ReleaseCalls();
}

int64 UNetConnection::GetBytesSent() const
{
	return Line->GetBytesSent();
}

int64 UNetConnection::GetCallsSent() const
{
	return Line->GetCallsSent();
}

double UNetConnection::GetSilence() const
{
	return GetDriver()->GetTime() - Line->GetLastReceiveTime();
}

void UNetConnection::CleanUp()
{
	if (APlayerController* const controller = PlayerController)
	{
		PlayerController = nullptr;
		OwningActor = nullptr;
		controller->OnNetCleanup(this);
	}
}

void UNetConnection::Close(int32 result, const FString& text)
{
	if (!bClosed && Line)
	{
		if (GetDriver()->IsServer())
		{
			static_cast<const FClientLine&>(*Line).TellEnd(result, text);
		}
		Line->Close(result, text);
		bClosed = true;
	}
}
