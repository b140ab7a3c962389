#include "SamplePackingRequests.h"

#include "Framework/QPGameState.h"
#include "GameFramework/PlayerState.h"
#include "Player/QPPlayerController.h"
#include "SamplePackingGame.h"

void USamplePackingRequests::Server_TellResult_Implementation(int32 box, const TArray<uint8>& drops)
{
	const ASamplePackingGame* const game = GetOpened<ASamplePackingGame>();
	const APlayerState* const player = GetOwnerPlayerController()->PlayerState;
	if (!game || !player || !game->GetBoxes().IsValidIndex(box))
	{
		return;
	}
	const FSamplePackingBox& played = game->GetBoxes()[box];
	const int32 points = FPackingRound(played, drops).GetPoints();
	if (points > 0)
	{
		GetGameState()->AddTetrominoResult({played.Name, player->GetPlayerName(), points});
	}
}
