#pragma once

#include "Framework/QPGameSession.h"
#include "SampleServerSession.generated.h"

/** Tells the server who administers it, also when other administrators have decided that. */
UCLASS()
class ASampleServerSession : public AQPGameSessionOnline
{
	GENERATED_BODY()
public:
	void AddAdmin(APlayerController* player) override;
	/** Also whenever they leave, so the server still knows them: USampleServer::ForgetAdmin takes the right for good. */
	void RemoveAdmin(APlayerController* player) override;
};
