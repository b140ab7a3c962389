#include "ServerTokens.h"

#include "Containers/StringConv.h"
#include "HAL/FileManager.h"
#include "Logging/LogMacros.h"
#include "Misc/Base64.h"
#include "Misc/FileHelper.h"
#include "Misc/HexNumber.h"
#include "Misc/Paths.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "ServerFiles.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

DEFINE_LOG_CATEGORY_STATIC(LogServer, Log, All);

static const TCHAR* const ForTools = TEXT("tool:");
static const TCHAR* const ForPlayers = TEXT("player:");

// Key that signs the tokens

static FString GetKeyPath()
{
	return GetServerFilePath(TEXT("ServerKey.bin"));
}

/** Returns false if the data is damaged. */
static bool ReadKey(const TArray<uint8>& bytes, FOSSLKey& out_key, FDateTime& out_lastRevocation)
{
	FMemoryReader reader(bytes);
	FOSSLKey publicHalf;
	int64 lastRevocation = 0;
	OSSLDataWrapperSerializers::SerializePrivateKey(reader, out_key);
	OSSLDataWrapperSerializers::SerializePublicKey(reader, publicHalf);
	reader << lastRevocation;
	if (reader.IsError() || !out_key || !publicHalf || EVP_PKEY_eq(out_key.Get<EVP_PKEY>(), publicHalf.Get<EVP_PKEY>()) != 1)
	{
		return false;
	}
	out_lastRevocation = FDateTime(lastRevocation);
	return true;
}

void FServerTokens::LoadKey()
{
	const FString path = GetKeyPath();
	// Moves the key out of the program's folder, where older versions stored it.
	const FString oldPath = FPaths::ProjectSavedDir() / TEXT("ServerKey.bin");
	TArray<uint8> bytes;
	if (!IFileManager::Get().FileExists(*path) && FFileHelper::LoadFileToArray(bytes, *oldPath) && WriteServerFile(bytes, path))
	{
		IFileManager::Get().Delete(*oldPath);
	}
	if (!bytes.IsEmpty() || FFileHelper::LoadFileToArray(bytes, *path))
	{
		if (ReadKey(bytes, Key, LastRevocation))
		{
			return;
		}
		UE_LOG(LogServer, Warning, TEXT("%s is damaged. The server creates a new key, so all earlier tokens are invalid"), *path);
	}
	Key = FOSSLKey(EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"));
	SaveKey();
}

void FServerTokens::SaveKey() const
{
	const FString path = GetKeyPath();
	TArray<uint8> bytes;
	FMemoryWriter writer(bytes);
	FOSSLKey key = Key;
	int64 lastRevocation = LastRevocation.GetTicks();
	OSSLDataWrapperSerializers::SerializePrivateKey(writer, key);
	OSSLDataWrapperSerializers::SerializePublicKey(writer, key);
	writer << lastRevocation;
	UE_CLOG(!WriteServerFile(bytes, path), LogServer, Warning,
		TEXT("Cannot write %s. Invitations and tokens are invalid when this server stops"), *path);
}

FString FServerTokens::Sign(const TCHAR* use, const FString& payload) const
{
	const FTCHARToUTF8 text(*(use + payload));
	uint8 signature[64];
	size_t length = sizeof(signature);
	EVP_MD_CTX* const context = EVP_MD_CTX_new();
	const bool isSigned =
		EVP_DigestSignInit(context, nullptr, nullptr, nullptr, Key.Get<EVP_PKEY>()) == 1 &&
		EVP_DigestSign(context, signature, &length, reinterpret_cast<const uint8*>(text.Get()), size_t(text.Length())) == 1;
	EVP_MD_CTX_free(context);
	check(isSigned);
	return FBase64::Encode(signature, uint32(length));
}

bool FServerTokens::IsGenuine(const TCHAR* use, const FString& token) const
{
	FString payload;
	FString fingerprint;
	TArray<uint8> signature;
	if (!token.Split(TEXT("."), &payload, &fingerprint) || !FBase64::Decode(fingerprint, signature))
	{
		return false;
	}
	const FTCHARToUTF8 text(*(use + payload));
	EVP_MD_CTX* const context = EVP_MD_CTX_new();
	const bool isGenuine = EVP_DigestVerifyInit(context, nullptr, nullptr, nullptr, Key.Get<EVP_PKEY>()) == 1 &&
						   EVP_DigestVerify(context, signature.GetData(), size_t(signature.Num()),
							   reinterpret_cast<const uint8*>(text.Get()), size_t(text.Length())) == 1;
	EVP_MD_CTX_free(context);
	return isGenuine;
}

// Tokens for external tools

/** Returns the signed part of the token, before the dot. */
template <typename Token>
static FString GetPayload(const Token& token)
{
	return token.ToString().LeftChop(token.Fingerprint.Len() + 1);
}

FString FServerTokens::IssueToken(EPrivilegeLevel level) const
{
	FServerAuthenticationToken token;
	token.PrivilegeLevel = level;
	token.Fingerprint = Sign(ForTools, GetPayload(token));
	return token.ToString();
}

EPrivilegeLevel FServerTokens::CheckToken(const FString& text, FString& out_errorMessage) const
{
	FServerAuthenticationToken token;
	if (!token.FromString(text, out_errorMessage))
	{
		return EPrivilegeLevel::None;
	}
	if (!IsGenuine(ForTools, text))
	{
		out_errorMessage = TEXT("The token was not created by this server");
		return EPrivilegeLevel::None;
	}
	return token.PrivilegeLevel;
}

// Invitations

FQPServerJoinDataResponse FServerTokens::Invite(EPrivilegeLevel level)
{
	uint8 random[48];
	RAND_bytes(random, sizeof(random));
	constexpr int32 KeyLength = 32;
	FQPServerJoinDataResponse invitation;
	invitation.EncryptionKey = FBase64::Encode(random, KeyLength);
	invitation.EncryptionToken = BytesToHex(random + KeyLength, sizeof(random) - KeyLength);
	invitation.ServerEntryToken.PrivilegeLevel = level;
	invitation.ServerEntryToken.IssueDate = GetDateAfterRevocation();
	invitation.ServerEntryToken.Fingerprint = Sign(ForPlayers, GetPayload(invitation.ServerEntryToken));
	ConnectionKeys.Add(invitation.EncryptionToken, TArray<uint8>(random, KeyLength));
	return invitation;
}

bool FServerTokens::TakeConnectionKey(const FString& encryptionToken, TArray<uint8>& out_key)
{
	return ConnectionKeys.RemoveAndCopyValue(encryptionToken, out_key);
}

void FServerTokens::RevokeInvitations()
{
	LastRevocation = GetDateAfterRevocation();
	SaveKey();
}

FDateTime FServerTokens::FindLastRevocation() const
{
	TArray<uint8> bytes;
	FOSSLKey key;
	FDateTime kept(0);
	const bool isKept = FFileHelper::LoadFileToArray(bytes, *GetKeyPath()) && ReadKey(bytes, key, kept);
	// Returns the later date. The file contains an older one if SaveKey could not write it.
	return isKept && kept > LastRevocation ? kept : LastRevocation;
}

FDateTime FServerTokens::GetDateAfterRevocation() const
{
	return FMath::Max(FDateTime::UtcNow(), FindLastRevocation() + FTimespan::FromSeconds(1.0));
}

EPrivilegeLevel FServerTokens::CheckInvitation(const FString& text, FString& out_errorMessage) const
{
	const FTimespan lifetime = FTimespan::FromHours(24.0);
	FServerEntryToken token;
	if (!token.FromString(text, out_errorMessage))
	{
		return EPrivilegeLevel::None;
	}
	if (!IsGenuine(ForPlayers, text))
	{
		out_errorMessage = TEXT("The invitation was not created by this server");
		return EPrivilegeLevel::None;
	}
	if (FDateTime::UtcNow() - token.IssueDate > lifetime)
	{
		out_errorMessage = TEXT("The invitation has expired. Ask for a new one");
		return EPrivilegeLevel::None;
	}
	const bool isRevoked = token.PrivilegeLevel == EPrivilegeLevel::Administrator && token.IssueDate <= FindLastRevocation();
	return isRevoked ? EPrivilegeLevel::Client : token.PrivilegeLevel;
}
