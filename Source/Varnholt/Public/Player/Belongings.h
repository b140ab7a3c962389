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
	/**
	 * The client's identity matches the known one, but the ID of the computer does not. This proves nothing, because a client can claim any
	 * name and account.
	 */
	ByName,
	/** The ID of the player's computer matches, too. Only that computer and the servers that it has joined know the ID. */
	Owner,
};

/** @param login Account with which the player has logged in. It has priority over the accounts that the client claims. */
VARNHOLT_API EClaim JudgeClaim(const FClientIdentityInfo& who, const FUniqueNetIdRepl& login, const FClientIdentityInfo& known);

struct FComingPlayer
{
	FClientIdentityInfo Identity;
	FUniqueNetIdRepl Login;
	FString Name;
	/**
	 * True if the player plays on the server's computer. Such a player only needs the same name to get a saved character back, because the
	 * save file may come from another computer.
	 */
	bool IsHost = false;
};

/** A connected player, or the state of a player who has left. */
struct FKnownPlayer
{
	FClientIdentityInfo Identity;
	/**
	 * Players who may return to this state, oldest first. Empty if only Identity may return to it. If the host allows it, somebody with the
	 * same name can take over a state, and is then added to this list.
	 */
	TArray<FClientIdentityInfo> Owners;
	/** Name that other players see on the character. Empty without a character. */
	FString Name;
	bool IsAlive = false;
	bool IsHost = false;
	/** True if another player with the same name had left the game before this player joined. That player's state is kept. */
	bool HasBorrowedName = false;
};

enum class EMeeting : uint8
{
	/** Two different people. Both can play. */
	Strangers,
	/**
	 * The connected player is disconnected, and the new player joins. Either both are the same person, whose old connection is dead, or the
	 * connected player uses a name or state that belongs to the new player.
	 */
	Replaces,
	/** The connected player is the host. The new player is refused. */
	IsHost,
	/** The person already plays on another computer. The new connection is refused. */
	PlaysElsewhere,
};

/** Decides what happens if a new player and a connected player may be the same person, because a person can only play once at a time. */
VARNHOLT_API EMeeting Meet(const FComingPlayer& who, const FKnownPlayer& present, const TArray<FKnownPlayer>& left);

struct FBelongings
{
	/** Index in `left` of the state that the player gets. INDEX_NONE for a new player. */
	int32 Index = INDEX_NONE;
	/** Identity that is stored for the player from now on. */
	FClientIdentityInfo Identity;
	/** New value of FKnownPlayer::Owners for the state that the player gets. */
	TArray<FClientIdentityInfo> Owners;
	/** Indices in `left` of other states that belong to the player. They are given up, because a player has only one character. */
	TArray<int32> Others;
	/** True if another player with the same name has left the game, and may return. */
	bool IsNameBorrowed = false;
	/**
	 * True if the player gets the state of somebody else, whose name and identity do not match. Only happens to a host who plays without a
	 * login and has no state yet.
	 */
	bool IsAnybodys = false;
	/** True if the state was found by name alone, without proof that it belongs to the player. */
	bool IsByName = false;
};

/**
 * Finds the state that a joining player gets. `left` contains the states of players who have left the game.
 * @param areNamesEnough   true if players get a state back by their name alone, for example on a new computer
 */
VARNHOLT_API FBelongings FindBelongings(const FComingPlayer& who, const TArray<FKnownPlayer>& left, bool areNamesEnough);
