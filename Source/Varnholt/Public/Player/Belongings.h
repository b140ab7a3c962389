#pragma once

#include "GameFramework/OnlineReplStructs.h"
#include "Player/QPClientIdentity.h"

// Compares player identities, to decide who may join, who gets which saved state, and who is an admin of a server. No other code compares
// identities.
//
// A player who leaves the game leaves a state on the server: the player state and the character. The player gets this state back when
// joining again. Somebody else may join under the same name meanwhile, from another computer. That player gets a new state.

enum class EClaim : uint8
{
	None,
	/** The name or account matches, but not the computer ID. This proves little, because clients can claim any name and account. */
	ByName,
	/** The ID of the player's computer matches, too. Only that computer and the servers that it has joined know the ID. */
	Owner,
};

/** @param login   Account with which the player has logged in. It has priority over the accounts that the client claims. */
VARNHOLT_API EClaim JudgeClaim(const FClientIdentityInfo& who, const FUniqueNetIdRepl& login, const FClientIdentityInfo& known);

struct FComingPlayer
{
	FClientIdentityInfo Identity;
	FUniqueNetIdRepl Login;
	FString Name;
	/** True if the player plays on the server's computer. The name is then enough to get a character back. */
	bool IsHost = false;
};

/** A connected player, or the state of a player who has left. */
struct FKnownPlayer
{
	FClientIdentityInfo Identity;
	/**
	 * Players who may get this state back. The first one has priority over later ones, who got it only by name. If empty, only Identity may
	 * get it.
	 */
	TArray<FClientIdentityInfo> Owners;
	/** Name that other players see on the character. Empty without a character. */
	FString Name;
	bool IsAlive = false;
	bool IsHost = false;
	/** True if this player has joined under the name of an absent player. The server keeps the states of both players. */
	bool HasBorrowedName = false;
};

enum class EMeeting : uint8
{
	/** Two different people. Both can play. */
	Strangers,
	/** Disconnects the connected player, who is the same person, or plays with the new player's name or character. */
	Replaces,
	/** The new player has the same identity as the connected host, and is refused. */
	IsHost,
	/** The person already plays on another computer. The new connection is refused. */
	PlaysElsewhere,
};

/** Compares a new player with one connected player, `present`. `left` contains the states of absent players. */
VARNHOLT_API EMeeting Meet(const FComingPlayer& who, const FKnownPlayer& present, const TArray<FKnownPlayer>& left);

struct FBelongings
{
	/** Index of the state that the player gets, in the array that was passed to FindBelongings. INDEX_NONE for a new player. */
	int32 Index = INDEX_NONE;
	/** Identity that is stored for the player from now on. */
	FClientIdentityInfo Identity;
	/** Players who may get this state back from now on (see FKnownPlayer::Owners). */
	TArray<FClientIdentityInfo> Owners;
	/** Indices of the player's other states. The caller removes the player's identity from them. */
	TArray<int32> Others;
	/** True if another player with the same name has left the game, and may return. */
	bool IsNameBorrowed = false;
	/** True if no state matched the host, who then gets the first state with a living character. */
	bool IsAnybodys = false;
	/** True if the state was found by name alone, without proof that it belongs to the player. */
	bool IsByName = false;
};

/**
 * Finds the state that a joining player gets. `left` contains the states of players who have left the game.
 * @param areNamesEnough   true if players can get a state by name alone, even from another computer
 */
VARNHOLT_API FBelongings FindBelongings(const FComingPlayer& who, const TArray<FKnownPlayer>& left, bool areNamesEnough);
