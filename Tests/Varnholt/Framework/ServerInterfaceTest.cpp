#include "Dom/JsonObject.h"
#include "HAL/IConsoleManager.h"
#include "Mangle.h"
#include "Online/Server/DedicatedServerUtilities.h"
#include "Online/Server/HTTPSharedDataTypes.h"
#include "Online/Server/HTTPUtilities.h"
#include "Online/Server/QPRequestManagerRegistry.h"
#include "Online/Server/QPServerTokens.h"
#include "Online/Server/QPTLSTypes.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>
#include <openssl/evp.h>

// Common code of a server's interface and its tools

TEST(ServerInterface, ParsesHttpHeadersAndFormData)
{
	const struct
	{
		const TCHAR* Header;
		const TCHAR* Value;
		TMap<FString, FString> Attributes;
	} headers[] = {
		{TEXT("text/plain"), TEXT("text/plain"), {}},
		{TEXT("text/plain; Charset = \"utf 8\\\"\" ;q=0 . 5;last"), TEXT("text/plain"),
			{{TEXT("charset"), TEXT("utf 8\"")}, {TEXT("q"), TEXT("0.5")}, {TEXT("last"), TEXT("")}}},
		{TEXT("\"a;b\" x; c=d"), TEXT("a;b"), {}},
	};
	for (const auto& [header, value, attributes] : headers)
	{
		FString readValue;
		TMap<FString, FString> read;
		HTTPUtilities::ParseHeaderValue(header, readValue, read);
		EXPECT_EQ(value, readValue) << FString(header);
		EXPECT_TRUE(read.OrderIndependentCompareEqual(attributes)) << FString(header);
	}

	const struct
	{
		TArray<uint8> Bytes;
		const TCHAR* Charset;
		const TCHAR* Text;
	} texts[] = {
		{{0xE9}, TEXT(""), u"\u00e9"},
		{{0xC3, 0xA9, 0}, TEXT("UTF-8"), u"\u00e9"},
		{{0xE9, 0, 'a'}, TEXT("utf-16le"), u"\u00e9"},
		{{0x80}, TEXT("windows-1252"), u"\u20ac"},
		{{'a'}, TEXT("klingon"), nullptr},
	};
	for (const auto& [bytes, charset, text] : texts)
	{
		FString read;
		EXPECT_EQ(text != nullptr, HTTPUtilities::DecodeTextPayload(bytes, charset, read)) << FString(charset);
		EXPECT_EQ(FString(text ? text : u""), read) << FString(charset);
	}

	FQPRequestBodyPart part(TEXT("text/plain"), u"\u00e9");
	part.SetFormFieldName(TEXT("save\"; name=\"other"));
	part.SetAttachmentFilename(TEXT("a.sav"));
	part.SetContentAttribute(TEXT("bare"), FString());
	EXPECT_EQ(TEXT("form-data; name=\"save\\\"; name=\\\"other\"; filename=\"a.sav\""), part.GetContentDisposition());
	EXPECT_EQ(TEXT("text/plain; charset=utf-8; bare"), part.GetContentTypeWithAttributes());
	EXPECT_EQ(u"\u00e9", part.GetPayloadAsString());
	EXPECT_EQ(2, part.GetContentLength());
	EXPECT_FALSE(part.SetBodyHeader(TEXT("X"), TEXT("1\r\nY: 2")));
	EXPECT_TRUE(part.SetBodyHeader(TEXT("X"), TEXT("1")));
	EXPECT_EQ(1, part.GetBodyPartHeader(TEXT("x")).Num());

	const FQPServerErrorResponse missing =
		HTTPUtilities::CreateMissingParametersResponse({TEXT("a"), TEXT("b")}, {{TEXT("c"), TEXT("too long")}}, {});
	EXPECT_TRUE(missing.IsError());
	EXPECT_EQ(200, missing.ResponseCode);
	EXPECT_TRUE(missing.ErrorMessage.Contains(TEXT("Invalid Parameters:\nc: too long\nMissing Parameters:\na\nb\n")));
	EXPECT_TRUE(missing.ErrorData->HasField(TEXT("invalidParameters")));
}

TEST(ServerInterface, ConvertsPropertyNamesAndAccountIds)
{
	const UScriptStruct* const type = FQPServerNewGameData::StaticStruct();
	const auto getName = [type](const TCHAR* member)
	{ return DedicatedServerUtilities::ConvertPropertyNameForServerAPI(type->FindPropertyByName(member)); };
	EXPECT_EQ(TEXT("skipOnboarding"), getName(TEXT("bSkipOnboarding")));
	EXPECT_EQ(TEXT("sessionName"), getName(TEXT("SessionName")));

	using UE::Online::EOnlineServices;
	using UE::Online::FAccountId;
	const FAccountId ann =
		UE::Online::FOnlineIdRegistryRegistry::Get().ToAccountId(EOnlineServices::Null, TArray<uint8>{'A', 'n', 'n'});
	const FString text = DedicatedServerUtilities::AccountIdToString(ann);
	FAccountId read;
	EXPECT_TRUE(DedicatedServerUtilities::StringToAccountId(text, read));
	EXPECT_TRUE(read == ann);
	for (const FString& wrong : {FString(), text + TEXT("A"), text + TEXT("xy"), FString(TEXT("hello"))})
	{
		EXPECT_FALSE(DedicatedServerUtilities::StringToAccountId(wrong, read)) << wrong;
	}

	uint32 magic = 0;
	int32 numBits = 0;
	IConsoleVariable* const prefix = IConsoleManager::Get().FindConsoleVariable(TEXT("net.DS.QueryMagicHeader"));
	prefix->Set(TEXT("110"));
	DedicatedServerUtilities::GetServerQueryProtocolMagic(magic, numBits);
	EXPECT_EQ(6u, magic);
	EXPECT_EQ(3, numBits);
	prefix->Set(TEXT("100000000000000000000000000000001"));
	DedicatedServerUtilities::GetServerQueryProtocolMagic(magic, numBits);
	EXPECT_EQ(1u, magic);
	EXPECT_EQ(33, numBits);
	prefix->Set(TEXT(""));
}

TEST(ServerInterface, RefusesDamagedTokensAndKeys)
{
	FServerEntryToken token;
	token.PrivilegeLevel = EPrivilegeLevel::Administrator;
	token.IssueDate = FDateTime(2026, 12, 24, 12);
	token.Fingerprint = TEXT("one.two");
	FServerEntryToken read;
	FString error;
	EXPECT_TRUE(read.FromString(token.ToString(), error));
	EXPECT_EQ(token.PrivilegeLevel, read.PrivilegeLevel);
	EXPECT_EQ(token.IssueDate, read.IssueDate);
	EXPECT_EQ(token.Fingerprint, read.Fingerprint);
	// {"pl":"King","idt":"12.7"}. Then tokens without a date and with an impossible date.
	EXPECT_TRUE(read.FromString(TEXT("eyJwbCI6IktpbmciLCJpZHQiOiIxMi43In0=."), error));
	EXPECT_EQ(EPrivilegeLevel::NotAuthenticated, read.PrivilegeLevel);
	EXPECT_EQ(FDateTime(1970, 1, 1, 0, 0, 12), read.IssueDate);
	for (const TCHAR* const damaged : {TEXT("abc"), TEXT("?.x"), TEXT("e30=.x"), TEXT("eyJwbCI6IktpbmcifQ==.x"),
			 TEXT("eyJwbCI6IktpbmciLCJpZHQiOiI5OTk5OTk5OTk5OTk5OTk5OTkifQ==.x")})
	{
		EXPECT_FALSE(read.FromString(damaged, error)) << FString(damaged);
		EXPECT_FALSE(error.IsEmpty());
	}
	ReadMangled(token.ToString(),
		[](const FString& text)
		{
			FServerEntryToken mangled;
			FString reason;
			mangled.FromString(text, reason);
		});

	const FOSSLKey key(EVP_PKEY_Q_keygen(nullptr, nullptr, "EC", "P-256"));
	const auto write = [](auto serialize, FOSSLKey holder)
	{
		TArray<uint8> bytes;
		FMemoryWriter writer(bytes);
		serialize(writer, holder);
		return bytes;
	};
	for (const auto serialize :
		{&OSSLDataWrapperSerializers::SerializePrivateKey, &OSSLDataWrapperSerializers::SerializePublicKey})
	{
		const TArray<uint8> bytes = write(serialize, key);
		FMemoryReader reader(bytes);
		FOSSLKey loaded;
		serialize(reader, loaded);
		ASSERT_TRUE(loaded);
		EXPECT_EQ(OSSLUtilities::FingerprintPublicKey(key), OSSLUtilities::FingerprintPublicKey(loaded));
		EXPECT_EQ(4, write(serialize, FOSSLKey()).Num()) << "none";

		TArray<uint8> cut = bytes;
		cut.SetNum(cut.Num() - 1);
		FMemoryReader cutReader(cut);
		serialize(cutReader, loaded);
		EXPECT_FALSE(loaded);
		EXPECT_TRUE(cutReader.IsError());
		ReadMangled(bytes,
			[serialize](const TArray<uint8>& damaged)
			{
				FMemoryReader damagedReader(damaged);
				FOSSLKey holder;
				serialize(damagedReader, holder);
			});
	}
	EXPECT_TRUE(OSSLUtilities::FingerprintPublicKey(key).StartsWith(TEXT("SHA256:")));
}

TEST(ServerInterface, LatestHandlerRegistrationWins)
{
	// The function is used only as a key, so any address will do. The registry keeps it, so each run of the test needs another one.
	static TArray<TUniquePtr<uint8>> places;
	const UFunction* const mine = reinterpret_cast<const UFunction*>(places.Add_GetRef(MakeUnique<uint8>()).Get());
	FQPRequestHandlerFunctionDefinition definition;
	definition.Name = TEXT("untouched");
	EXPECT_FALSE(FQPRequestManagerRegistry::Get().FindHandlerDefinitionForFunction(mine, definition));
	EXPECT_EQ(TEXT("untouched"), definition.Name);
	for (const TCHAR* const name : {TEXT("first"), TEXT("second")})
	{
		FQPRequestManagerRegistry::Get().AddPendingRegistration(
			[mine, name](TArray<FQPRequestHandlerFunctionDefinition>& handlers, auto&) {
				handlers.Add({mine, name});
			});
		EXPECT_TRUE(FQPRequestManagerRegistry::Get().FindHandlerDefinitionForFunction(mine, definition));
		EXPECT_EQ(name, definition.Name);
	}
}
