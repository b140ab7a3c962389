#include "Engine/EngineBaseTypes.h"

namespace
{
	/** Returns "Key" for "Key=Value" and for "Key". */
	FStringView GetKey(FStringView option)
	{
		int32 equals;
		return option.FindChar('=', equals) ? option.Left(equals) : option;
	}

	bool IsHostName(FStringView text)
	{
		int32 found;
		return text == TEXT("localhost") || text.FindChar(':', found) || text.FindChar('.', found);
	}
}

FURL::FURL(const TCHAR* localFilename) : Map(localFilename) {}

FURL::FURL(const FURL* base, const TCHAR* text, ETravelType type)
{
	if (base && type == TRAVEL_Relative)
	{
		*this = *base;
		Portal.Empty();
	}
	else if (base && type == TRAVEL_Partial && base->HasOption(TEXT("Name")))
	{
		Op.Add(FString(TEXT("Name=")) + base->GetOption(TEXT("Name="), TEXT("")));
	}

	// Everything after the first "?" is an option, whatever characters it contains.
	FStringView place(text);
	FStringView options;
	if (int32 mark; place.FindChar('?', mark))
	{
		options = place.RightChop(mark + 1);
		place = place.Left(mark);
	}
	FStringView& last = options.Len() > 0 ? options : place;
	if (int32 mark; last.FindLastChar('#', mark))
	{
		Portal = FString(last.RightChop(mark + 1));
		last = last.Left(mark);
	}

	// A "://" behind a slash belongs to the map. Otherwise, a server could let its guests open "10.0.0.5/x:///Game/Island" as their own map.
	if (const int32 scheme = place.Find(TEXT("://")); scheme != INDEX_NONE && !place.Left(scheme).Contains(TEXT("/")))
	{
		Protocol = FString(place.Left(scheme));
		place = place.RightChop(scheme + 3);
	}
	if (place.Len() > 0 && place[0] != '/')
	{
		int32 slash;
		const FStringView head = place.FindChar('/', slash) ? place.Left(slash) : place;
		if (IsHostName(head))
		{
			place = place.RightChop(head.Len() + 1);
			int32 colon;
			const bool hasPort = head.FindLastChar(':', colon);
			Host = FString(hasPort ? head.Left(colon) : head);
			Port = hasPort ? FCString::Atoi(*FString(head.RightChop(colon + 1))) : DefaultPort;
			Map.Empty();
			Valid = Port > 0 && Port < 65536;
		}
		else if (base && type == TRAVEL_Relative)
		{
			Host = base->Host;
		}
	}
	else if (place.Len() > 0)
	{
		Host.Empty();
	}
	if (place.Len() > 0)
	{
		Map = FString(place);
	}

	while (options.Len() > 0)
	{
		int32 mark;
		const FStringView option = options.FindChar('?', mark) ? options.Left(mark) : options;
		options = options.RightChop(option.Len() + 1);
		if (option.Len() > 0)
		{
			AddOption(*FString(option));
		}
	}
}

bool FURL::HasOption(const TCHAR* key) const
{
	return Op.ContainsByPredicate([key](const FString& option) { return GetKey(option) == GetKey(key); });
}

const TCHAR* FURL::GetOption(const TCHAR* match, const TCHAR* byDefault) const
{
	const FStringView key = GetKey(match);
	for (const FString& option : Op)
	{
		if (GetKey(option) == key)
		{
			return *option + FMath::Min(option.Len(), key.Len() + 1);
		}
	}
	return byDefault;
}

void FURL::AddOption(const TCHAR* option)
{
	const FStringView key = GetKey(option);
	if (FString* known = Op.FindByPredicate([key](const FString& other) { return GetKey(other) == key; }))
	{
		*known = option;
	}
	else
	{
		Op.Add(option);
	}
}

void FURL::RemoveOption(const TCHAR* key)
{
	Op.RemoveAll([key](const FString& option) { return GetKey(option) == GetKey(key); });
}

FString FURL::GetOptions() const
{
	FString text;
	for (const FString& option : Op)
	{
		text += '?';
		text += option;
	}
	return text;
}

FString FURL::GetHostPortString() const
{
	return FString::Printf(TEXT("%s:%d"), *Host, Port);
}

FString FURL::ToString(bool fullyQualified) const
{
	FString text;
	if (!Protocol.IsEmpty() || fullyQualified)
	{
		text = (Protocol.IsEmpty() ? FString(TEXT("game")) : Protocol) + TEXT("://");
	}
	if (!Host.IsEmpty())
	{
		text += Port == DefaultPort && IsHostName(Host) ? Host : GetHostPortString();
		if (!Map.IsEmpty() && Map[0] != '/')
		{
			text += '/';
		}
	}
	text += Map + GetOptions();
	// Adds "#" even before an empty portal if the text contains another "#", because the last one begins the portal.
	if (!Portal.IsEmpty() || text.Contains(TEXT("#")))
	{
		text += '#';
		text += Portal;
	}
	return text;
}

bool FURL::operator==(const FURL& other) const
{
	return Protocol == other.Protocol && Host == other.Host && Port == other.Port && Map == other.Map && Op == other.Op &&
		   Portal == other.Portal;
}
