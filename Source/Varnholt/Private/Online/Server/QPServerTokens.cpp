#include "Online/Server/QPServerTokens.h"

#include "Misc/Base64.h"
#include "Misc/CString.h"
#include "Serialization/JsonSerializer.h"
#include "UObject/Class.h"

static const TCHAR* const LevelField = TEXT("pl");
static const TCHAR* const IssueDateField = TEXT("idt");

static TSharedRef<FJsonObject> MakePayload(EPrivilegeLevel level)
{
	const TSharedRef<FJsonObject> payload = MakeShared<FJsonObject>();
	payload->SetStringField(LevelField, StaticEnum<EPrivilegeLevel>()->GetNameStringByValue(int64(level)));
	return payload;
}

static FString Write(const TSharedRef<FJsonObject>& payload, const FString& fingerprint)
{
	FString text;
	FJsonSerializer::Serialize(payload, TJsonWriterFactory<>::Create(&text));
	return FString::Printf(TEXT("%s.%s"), *FBase64::Encode(text), *fingerprint);
}

/** Reads the fields that all tokens have. Returns null and the reason if the text is not a token. */
static TSharedPtr<FJsonObject> Read(
	const FString& token, FString& out_fingerprint, EPrivilegeLevel& out_level, FString& out_errorMessage)
{
	FString encoded;
	FString fingerprint;
	if (!token.Split(TEXT("."), &encoded, &fingerprint))
	{
		out_errorMessage = TEXT("Invalid Authentication token format");
		return nullptr;
	}
	FString text;
	if (!FBase64::Decode(encoded, text))
	{
		out_errorMessage = TEXT("Failed to decode the token payload");
		return nullptr;
	}
	TSharedPtr<FJsonObject> payload;
	if (!FJsonSerializer::Deserialize(TJsonReaderFactory<>::Create(text), payload) || !payload)
	{
		out_errorMessage = TEXT("Failed to parse the token payload");
		return nullptr;
	}
	out_fingerprint = fingerprint;
	FString name;
	if (!payload->TryGetStringField(LevelField, name))
	{
		out_errorMessage = TEXT("Invalid privilege level payload");
		return nullptr;
	}
	const int64 level = StaticEnum<EPrivilegeLevel>()->GetValueByNameString(name);
	out_level = level == INDEX_NONE ? EPrivilegeLevel::NotAuthenticated : EPrivilegeLevel(level);
	return payload;
}

FString FServerAuthenticationToken::ToString() const
{
	return Write(MakePayload(PrivilegeLevel), Fingerprint);
}

bool FServerAuthenticationToken::FromString(const FString& text, FString& out_errorMessage)
{
	return Read(text, Fingerprint, PrivilegeLevel, out_errorMessage).IsValid();
}

static const FDateTime Epoch(1970, 1, 1);

FString FServerEntryToken::ToString() const
{
	const TSharedRef<FJsonObject> payload = MakePayload(PrivilegeLevel);
	payload->SetStringField(
		IssueDateField, FString::Printf(TEXT("%lld"), (IssueDate.GetTicks() - Epoch.GetTicks()) / ETimespan::TicksPerSecond));
	return Write(payload, Fingerprint);
}

bool FServerEntryToken::FromString(const FString& text, FString& out_errorMessage)
{
	const TSharedPtr<FJsonObject> payload = Read(text, Fingerprint, PrivilegeLevel, out_errorMessage);
	if (!payload)
	{
		return false;
	}
	FString seconds;
	const bool isNumber =
		payload->TryGetStringField(IssueDateField, seconds) && (seconds.IsEmpty() || FCString::IsNumeric(*seconds));
	const int64 sinceEpoch = isNumber ? FCString::Atoi64(*seconds) : 0;
	const int64 epochSeconds = Epoch.GetTicks() / ETimespan::TicksPerSecond;
	const int64 lastSecond = FDateTime::MaxValue().GetTicks() / ETimespan::TicksPerSecond;
	if (!isNumber || sinceEpoch < -epochSeconds || sinceEpoch > lastSecond - epochSeconds)
	{
		out_errorMessage = TEXT("Invalid issue date time payload");
		return false;
	}
	IssueDate = Epoch + FTimespan(sinceEpoch * ETimespan::TicksPerSecond);
	return true;
}
