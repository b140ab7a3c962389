#include "Engine/NetConnection.h"

#include "Engine/NetDriver.h"
#include "Engine/PackageMapClient.h"
#include "NetLine.h"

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

void UNetConnection::Close(int32 result, const FString& text)
{
	if (!bClosed && Line)
	{
		UE_LOG(LogNet, Log, TEXT("The connection to %s ends (%d): %s"), *LowLevelGetRemoteAddress(true), result, *text);
		Line->Close(result, text);
		bClosed = true;
	}
}
