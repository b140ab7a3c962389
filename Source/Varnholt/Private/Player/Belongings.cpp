#include "Player/Belongings.h"

using UE::Online::FAccountId;

static bool IsSameMachine(const FClientIdentityInfo& a, const FClientIdentityInfo& b)
{
	return !a.OfflineId.IsEmpty() && a.OfflineId.Equals(b.OfflineId, ESearchCase::IgnoreCase);
}

EClaim JudgeClaim(const FClientIdentityInfo& who, const FUniqueNetIdRepl& login, const FClientIdentityInfo& known)
{
	const bool isSameMachine = IsSameMachine(who, known);
	// Two who say nothing of themselves are not the same.
	bool isComparable = isSameMachine;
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
	return isSameMachine ? EClaim::Owner : EClaim::ByName;
}

/** Their place among those whose it is. Behind them all for everybody else. */
static int32 FindPlace(const FClientIdentityInfo& who, const FUniqueNetIdRepl& login, const FKnownPlayer& known)
{
	const int32 place = known.Owners.IndexOfByPredicate(
		[&](const FClientIdentityInfo& owner) { return JudgeClaim(who, login, owner) == EClaim::Owner; });
	return place == INDEX_NONE ? known.Owners.Num() : place;
}

/** As whom they are known there, if at all. */
static const FClientIdentityInfo& FindThem(const FComingPlayer& who, const FKnownPlayer& known)
{
	const int32 place = FindPlace(who.Identity, who.Login, known);
	return known.Owners.IsValidIndex(place) ? known.Owners[place] : known.Identity;
}

/** Old saves know no machines. What they have waits for whoever comes by that name. */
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
	{ return !known.HasBorrowedName && IsTheirs(JudgeClaim(who.Identity, who.Login, FindThem(who, known)), known); };
	const bool givesWay = present.HasBorrowedName && left.ContainsByPredicate(isOlder);
	return claim == EClaim::Owner || givesWay ? EMeeting::Replaces : EMeeting::PlaysElsewhere;
}

/**
 * Who starts without saying who plays has another account at each machine, but mostly the same name. Unless it may be somebody else,
 * that is enough where names are.
 */
static int32 FindOnlyOneOfName(const TArray<FKnownPlayer>& left, const FString& name)
{
	const auto isCalledSo = [&name](const FKnownPlayer& known) { return !known.Name.IsEmpty() && known.Name == name; };
	const int32 first = left.IndexOfByPredicate(isCalledSo);
	return first == left.FindLastByPredicate(isCalledSo) ? first : INDEX_NONE;
}

/** Whose it is from now on. */
static TArray<FClientIdentityInfo> FindOwners(const FComingPlayer& who, const FKnownPlayer& taken, bool isByName)
{
	TArray<FClientIdentityInfo> owners = taken.Owners;
	if (isByName)
	{
		// Whoever had it first stays, however many come.
		constexpr int32 MostBefore = 7;
		owners = owners.IsEmpty() ? TArray<FClientIdentityInfo>{taken.Identity} : owners;
		owners.SetNum(FMath::Min(owners.Num(), MostBefore));
		owners.Add(who.Identity);
	}
	else if (FindPlace(who.Identity, who.Login, taken) == 0)
	{
		// These may be other machines of theirs, or people who only had the same name.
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
		const FClientIdentityInfo& them = FindThem(who, known);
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
		// A guest of the host's name is not the host; and whoever waits for the host's help has begun anew meanwhile.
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
		taken = FindThem(who, known);
		found.Identity = FQPClientIdentityHelpers::Merge(who.Identity, taken);
		found.IsByName = !IsTheirs(JudgeClaim(who.Identity, who.Login, taken), known);
		// Hosts have the save.
		found.Owners = found.IsByName && who.IsHost ? TArray<FClientIdentityInfo>() : FindOwners(who, known, found.IsByName);
	}
	else if (who.IsHost && !who.Login.IsValid())
	{
		// They play as somebody else, who can still come under the name that they have.
		found.Index = left.IndexOfByPredicate([](const FKnownPlayer& known) { return known.IsAlive; });
		found.IsAnybodys = found.Index != INDEX_NONE;
	}
	// Their own things do not give them a name that they did not have before.
	found.IsNameBorrowed = ofOthers.ContainsByPredicate(
		[&](int32 other) { return JudgeClaim(taken, FUniqueNetIdRepl(), left[other].Identity) == EClaim::None; });
	return found;
}
