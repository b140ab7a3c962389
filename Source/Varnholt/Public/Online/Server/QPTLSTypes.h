#pragma once

#include "Containers/String.h"
#include "Templates/Utility.h"

class FArchive;

/** Type of the object in a TOSSLDataWrapper: a TLS context, a connection, a certificate, a key, or a stream. */
enum class EOSSLDataType : uint8
{
	SSL_CTX = 1,
	SSL = 2,
	X509 = 3,
	EVP_PKEY = 4,
	BIO = 5
};

namespace OSSLDataWrapperInternals
{
	VARNHOLT_API void RefUpDataInstance(EOSSLDataType type, void* instance);
	VARNHOLT_API void RefDownDataInstance(EOSSLDataType type, void* instance);
}

/** Pointer that shares ownership of an object of the TLS library. Can be null. */
template <EOSSLDataType Type>
class TOSSLDataWrapper
{
public:
	TOSSLDataWrapper() = default;
	/** Takes over the caller's reference. */
	explicit TOSSLDataWrapper(void* instance) : Instance(instance) {}
	TOSSLDataWrapper(const TOSSLDataWrapper& other) : Instance(other.Instance)
	{
		if (Instance)
		{
			OSSLDataWrapperInternals::RefUpDataInstance(Type, Instance);
		}
	}
	TOSSLDataWrapper(TOSSLDataWrapper&& other) : Instance(Exchange(other.Instance, nullptr)) {}
	TOSSLDataWrapper& operator=(TOSSLDataWrapper other)
	{
		Swap(Instance, other.Instance);
		return *this;
	}
	~TOSSLDataWrapper()
	{
		if (Instance)
		{
			OSSLDataWrapperInternals::RefDownDataInstance(Type, Instance);
		}
	}

	template <typename T>
	T* Get() const
	{
		return static_cast<T*>(Instance);
	}
	explicit operator bool() const { return Instance != nullptr; }

private:
	void* Instance = nullptr;
};

using FOSSLKey = TOSSLDataWrapper<EOSSLDataType::EVP_PKEY>;
using FOSSLCertificate = TOSSLDataWrapper<EOSSLDataType::X509>;

/**
 * Read and write keys and certificates in archives, as a length followed by that many bytes of DER. Invalid data leaves the wrapper empty.
 * An invalid length also marks the archive as damaged.
 *
 * Private keys are not encrypted, so only their owner may have access to such files.
 */
namespace OSSLDataWrapperSerializers
{
	VARNHOLT_API void SerializePrivateKey(FArchive& archive, FOSSLKey& key);
	VARNHOLT_API void SerializePublicKey(FArchive& archive, FOSSLKey& key);
	VARNHOLT_API void SerializeX509(FArchive& archive, FOSSLCertificate& certificate);
}

namespace OSSLUtilities
{
	/** Returns the fingerprint of the public key: "SHA256:" and the digest. */
	VARNHOLT_API FString FingerprintPublicKey(const FOSSLKey& key);
}
