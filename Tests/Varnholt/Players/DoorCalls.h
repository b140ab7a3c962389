#pragma once

#include "Player/QPRemoteCallObject.h"
#include "DoorCalls.generated.h"

/** Has gaps, so that a value that does not exist can still be sent. */
UENUM()
enum class EDoorChoice : uint8
{
	None = 0,
	First = 1,
	Last = 4
};

/** Server calls that check nothing themselves. NumRun counts those that FServerCall has let through. */
UCLASS()
class UDoorCalls : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	/** Only the test of FServerCall registers these calls. */
	bool ShouldRegisterRemoteCallObject(const AQPGameMode* gameMode) const override { return false; }
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(Server, Reliable)
	void Server_Touch(UObject* thing);
	UFUNCTION(Server, Reliable)
	void Server_TouchAnyPlayer(UObject* thing);
	UFUNCTION(Server, Reliable)
	void Server_TouchFromAfar(UObject* thing);
	UFUNCTION(Server, Reliable)
	void Server_TouchAll(const TSet<UObject*>& things);
	UFUNCTION(Server, Reliable)
	void Server_Send(float number, EDoorChoice choice, const FString& text, const TArray<int32>& list);
	UFUNCTION(Server, Reliable)
	void Server_SendMuch(const FString& text, const TArray<int32>& list);
	UFUNCTION(Server, Reliable)
	void Server_SendPath(FSoftObjectPath path);
	UFUNCTION(Server, Reliable)
	void Server_Point(FVector place);
	UFUNCTION(Server, Reliable)
	void Server_Turn(FQuat rotation);
	UFUNCTION(Server, Reliable)
	void Server_Haunt();
	UFUNCTION(Server, Reliable)
	void Server_Rule();
	UFUNCTION(Server, Reliable)
	void Server_Hurry();

	int32 NumRun = 0;

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UDoorCalls = false;
};
