#include "Online/Server/QPTLSTypes.h"

#include "Misc/AssertionMacros.h"
#include "Misc/Base64.h"
#include "Serialization/Archive.h"

#include <openssl/bio.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509.h>

void OSSLDataWrapperInternals::RefUpDataInstance(EOSSLDataType type, void* instance)
{
	switch (type)
	{
	case EOSSLDataType::SSL_CTX:
		SSL_CTX_up_ref(static_cast<SSL_CTX*>(instance));
		break;
	case EOSSLDataType::SSL:
		SSL_up_ref(static_cast<SSL*>(instance));
		break;
	case EOSSLDataType::X509:
		X509_up_ref(static_cast<X509*>(instance));
		break;
	case EOSSLDataType::EVP_PKEY:
		EVP_PKEY_up_ref(static_cast<EVP_PKEY*>(instance));
		break;
	case EOSSLDataType::BIO:
		BIO_up_ref(static_cast<BIO*>(instance));
		break;
	}
}

void OSSLDataWrapperInternals::RefDownDataInstance(EOSSLDataType type, void* instance)
{
	switch (type)
	{
	case EOSSLDataType::SSL_CTX:
		SSL_CTX_free(static_cast<SSL_CTX*>(instance));
		break;
	case EOSSLDataType::SSL:
		SSL_free(static_cast<SSL*>(instance));
		break;
	case EOSSLDataType::X509:
		X509_free(static_cast<X509*>(instance));
		break;
	case EOSSLDataType::EVP_PKEY:
		EVP_PKEY_free(static_cast<EVP_PKEY*>(instance));
		break;
	case EOSSLDataType::BIO:
		BIO_free(static_cast<BIO*>(instance));
		break;
	}
}

/** @param encode   function of the TLS library. Returns the length, and writes the data if the buffer is not null */
template <typename Holder, typename T>
static void SerializeRecord(
	FArchive& archive, Holder& holder, int (*encode)(const T*, uint8**), T* (*decode)(T**, const uint8**, long))
{
	constexpr int32 LongestRecord = 1 << 20;
	int32 length = 0;
	TArray<uint8> bytes;
	if (archive.IsSaving())
	{
		if (holder)
		{
			length = encode(holder.template Get<T>(), nullptr);
			bytes.SetNumZeroed(FMath::Max(length, 0));
			uint8* end = bytes.GetData();
			length = length > 0 ? encode(holder.template Get<T>(), &end) : 0;
		}
		archive << length;
		archive.Serialize(bytes.GetData(), length);
	}
	else if (archive.IsLoading())
	{
		holder = Holder();
		archive << length;
		const int64 left = archive.BytesLeft();
		if (archive.IsError() || length < 0 || length > LongestRecord || (left != INDEX_NONE && length > left))
		{
			archive.SetError();
			return;
		}
		bytes.SetNumZeroed(length);
		archive.Serialize(bytes.GetData(), length);
		const uint8* end = bytes.GetData();
		Holder decoded(length > 0 && !archive.IsError() ? decode(nullptr, &end, length) : nullptr);
		// If other bytes follow the key or certificate, the data is not valid.
		holder = decoded && end == bytes.GetData() + length ? MoveTemp(decoded) : Holder();
	}
}

void OSSLDataWrapperSerializers::SerializePrivateKey(FArchive& archive, FOSSLKey& key)
{
	SerializeRecord<FOSSLKey, EVP_PKEY>(archive, key, &i2d_PrivateKey, &d2i_AutoPrivateKey);
}

void OSSLDataWrapperSerializers::SerializePublicKey(FArchive& archive, FOSSLKey& key)
{
	SerializeRecord<FOSSLKey, EVP_PKEY>(archive, key, &i2d_PUBKEY, &d2i_PUBKEY);
}

void OSSLDataWrapperSerializers::SerializeX509(FArchive& archive, FOSSLCertificate& certificate)
{
	SerializeRecord<FOSSLCertificate, X509>(archive, certificate, &i2d_X509, &d2i_X509);
}

FString OSSLUtilities::FingerprintPublicKey(const FOSSLKey& key)
{
	const TOSSLDataWrapper<EOSSLDataType::BIO> stream(BIO_new(BIO_s_mem()));
	check(stream);
	PEM_write_bio_PUBKEY(stream.Get<BIO>(), key.Get<EVP_PKEY>());
	char* text = nullptr;
	const long length = BIO_get_mem_data(stream.Get<BIO>(), &text);
	check(length == 0 || text);

	uint8 digest[EVP_MAX_MD_SIZE];
	unsigned int digestLength = 0;
	EVP_Digest(text, size_t(length), digest, &digestLength, EVP_sha256(), nullptr);
	check(digestLength > 0);
	return FString::Printf(TEXT("%hs:%s"), OBJ_nid2sn(EVP_MD_type(EVP_sha256())), *FBase64::Encode(digest, digestLength));
}
