#include "Player/Belongings.h"

using UE::Online::FAccountId;

static bool IsSameComputer(const FClientIdentityInfo& a, const FClientIdentityInfo& b)
{
	return !a.OfflineId.IsEmpty() && a.OfflineId.Equals(b.OfflineId, ESearchCase::IgnoreCase);
}

EClaim JudgeClaim(const FClientIdentityInfo& who, const FUniqueNetIdRepl& login, const FClientIdentityInfo& known)
{
	const bool isSameComputer = IsSameComputer(who, known);
	// Two identities without any data do not match.
	bool isComparable = isSameComputer;
	for (const auto& [service, account] : who.AccountIds)
	{
		const FAccountId* const other = known.AccountIds.Find(service);
		if (other && *other != account && login.IsV2() && login.GetV2() == account)
		{
			return EClaim::None;
		}
		isComparable |= other != nullptr;
	}
	if (!isComparable || FQPClientIdentityHelpers::CalcMatchScore(who, known) == 0.f)
	{
		return EClaim::None;
	}
	return isSameComputer ? EClaim::Owner : EClaim::ByName;
}

/** Returns the player's index in known.Owners. If the player is not in this list, returns its length. */
static int32 FindPlace(const FClientIdentityInfo& who, const FUniqueNetIdRepl& login, const FKnownPlayer& known)
{
	const int32 place = known.Owners.IndexOfByPredicate(
		[&](const FClientIdentityInfo& owner) { return JudgeClaim(who, login, owner) == EClaim::Owner; });
	return place == INDEX_NONE ? known.Owners.Num() : place;
}

/** Returns the player's entry in known.Owners, or known.Identity if there is none. */
static const FClientIdentityInfo& FindStoredIdentity(const FComingPlayer& who, const FKnownPlayer& known)
{
	const int32 place = FindPlace(who.Identity, who.Login, known);
	return known.Owners.IsValidIndex(place) ? known.Owners[place] : known.Identity;
}

/** Returns true if `left` belongs to the joining player. Old saves have no computer IDs, so a matching name or account is enough there. */
static bool IsTheirs(EClaim claim, const FKnownPlayer& left)
{
	return claim == EClaim::Owner || (claim == EClaim::ByName && left.Identity.OfflineId.IsEmpty());
}

EMeeting Meet(const FComingPlayer& who, const FKnownPlayer& present, const TArray<FKnownPlayer>& left)
{
	if (!present.IsHost && FindPlace(who.Identity, who.Login, present) < FindPlace(present.Identity, FUniqueNetIdRepl(), present))
	{
		return EMeeting::Replaces;
	}
	const EClaim claim = JudgeClaim(who.Identity, who.Login, present.Identity);
	if (claim == EClaim::None)
	{
		return EMeeting::Strangers;
	}
	if (present.IsHost)
	{
		return EMeeting::IsHost;
	}
	const auto isOlder = [&who](const FKnownPlayer& known)
	{ return !known.HasBorrowedName && IsTheirs(JudgeClaim(who.Identity, who.Login, FindStoredIdentity(who, known)), known); };
	const bool givesWay = present.HasBorrowedName && left.ContainsByPredicate(isOlder);
	return claim == EClaim::Owner || givesWay ? EMeeting::Replaces : EMeeting::PlaysElsewhere;
}

/**
 * Returns the only player state with this name. INDEX_NONE if there are several, because they may belong to different people.
 *
 * Needed for players without an account who join from another computer.
 */
static int32 FindOnlyOneOfName(const TArray<FKnownPlayer>& left, const FString& name)
{
	const auto isCalledSo = [&name](const FKnownPlayer& known) { return !known.Name.IsEmpty() && known.Name == name; };
	const int32 first = left.IndexOfByPredicate(isCalledSo);
	return first == left.FindLastByPredicate(isCalledSo) ? first : INDEX_NONE;
}

/** Returns the new value of taken.Owners when the player `who` gets the player state `taken`. */
static TArray<FClientIdentityInfo> FindOwners(const FComingPlayer& who, const FKnownPlayer& taken, bool isByName)
{
	TArray<FClientIdentityInfo> owners = taken.Owners;
	if (isByName)
	{
		// Maximum number of previous owners that are kept. The oldest ones are kept, because they have priority over later owners.
		constexpr int32 MostBefore = 7;
		owners = owners.IsEmpty() ? TArray<FClientIdentityInfo>{taken.Identity} : owners;
		owners.SetNum(FMath::Min(owners.Num(), MostBefore));
		owners.Add(who.Identity);
	}
	else if (FindPlace(who.Identity, who.Login, taken) == 0)
	{
		// The first owner has returned. Other people, who got this player state only by its name, lose it.
		owners.RemoveAll([&who](const FClientIdentityInfo& owner)
			{ return JudgeClaim(owner, FUniqueNetIdRepl(), who.Identity) == EClaim::None; });
	}
	return owners;
}

FBelongings FindBelongings(const FComingPlayer& who, const TArray<FKnownPlayer>& left, bool areNamesEnough)
{
	FBelongings found;
	found.Identity = who.Identity;
	const bool mayTakeByName = who.IsHost || areNamesEnough;
	TArray<int32> ofOthers;
	float bestScore = 0.f;
	for (int32 index = 0; index < left.Num(); ++index)
	{
		const FKnownPlayer& known = left[index];
		const FClientIdentityInfo& them = FindStoredIdentity(who, known);
		const EClaim claim = JudgeClaim(who.Identity, who.Login, them);
		if (claim == EClaim::None)
		{
			continue;
		}
		const bool isTheirs = IsTheirs(claim, known);
		(isTheirs ? found.Others : ofOthers).Add(index);
		if (!isTheirs && !mayTakeByName)
		{
			continue;
		}
		// Usually prefers a state from the player's own computer. With `areNamesEnough`, prefers a state whose player has not borrowed the
		// name.
		const int32 isFirst = known.HasBorrowedName ? 0 : 1;
		const int32 isOwn = isTheirs ? 1 : 0;
		const int32 rank = areNamesEnough ? 2 * isFirst + isOwn : 2 * isOwn + isFirst;
		const float score = float(rank) + FQPClientIdentityHelpers::CalcMatchScore(who.Identity, them);
		if (score > bestScore)
		{
			found.Index = index;
			bestScore = score;
		}
	}
	if (found.Index == INDEX_NONE && mayTakeByName)
	{
		found.Index = FindOnlyOneOfName(left, who.Name);
	}
	found.Others.Remove(found.Index);

	FClientIdentityInfo taken;
	if (found.Index != INDEX_NONE)
	{
		const FKnownPlayer& known = left[found.Index];
		taken = FindStoredIdentity(who, known);
		found.Identity = FQPClientIdentityHelpers::Merge(who.Identity, taken);
		found.IsByName = !IsTheirs(JudgeClaim(who.Identity, who.Login, taken), known);
		// A host who gets a state by name becomes its only owner, so the list stays empty.
		found.Owners = found.IsByName && who.IsHost ? TArray<FClientIdentityInfo>() : FindOwners(who, known, found.IsByName);
	}
	else if (who.IsHost && !who.Login.IsValid())
	{
		// The save may come from another computer, so a host without a login gets any state whose character is alive.
		found.Index = left.IndexOfByPredicate([](const FKnownPlayer& known) { return known.IsAlive; });
		found.IsAnybodys = found.Index != INDEX_NONE;
	}
	// The name is borrowed if an absent player with the same name keeps their own state.
	found.IsNameBorrowed = ofOthers.ContainsByPredicate(
		[&](int32 other) { return JudgeClaim(taken, FUniqueNetIdRepl(), left[other].Identity) == EClaim::None; });
	return found;
}
