#pragma once

#include "Framework/QPGameSession.h"
#include "SampleServerSession.generated.h"

/** Keeps the server's list of administrators up to date, also when other administrators add somebody. */
UCLASS()
class ASampleServerSession : public AQPGameSessionOnline
{
	GENERATED_BODY()
public:
	void AddAdmin(APlayerController* player) override;
	/** Also called when an administrator leaves, so it does not change the list. FServerAdmins::Forget removes the right permanently. */
	void RemoveAdmin(APlayerController* player) override;
};
