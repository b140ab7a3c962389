#pragma once

#include "MVVMViewModelBase.h"
#include "OnlineFriend.generated.h"

class USessionInformation;

/** A friend of a local user. */
UCLASS()
class NETLACE_API UOnlineFriend : public UMVVMViewModelBase
{
	GENERATED_BODY()

public:
	FString GetNickname() const { return Nickname; }
	void SetNickname(const FString& nickname) { Nickname = nickname; }
	/** Session in which the friend plays, or null. Widgets can bind to it as the field "GameSession". */
	USessionInformation* GetGameSession() const { return GameSession; }
	void SetGameSession(USessionInformation* session) { UE_MVVM_SET_PROPERTY_VALUE(GameSession, session); }

private:
	FString Nickname;
	UPROPERTY(FieldNotify)
	TObjectPtr<USessionInformation> GameSession;
};
