#pragma once

#include "HttpServerConstants.h"
#include "Interfaces/IHttpResponse.h"
#include "Misc/Optional.h"
#include "Templates/SharedPointer.h"
#include "UObject/Class.h"
#include "QPServerErrorResponse.generated.h"

class FJsonObject;

/** Result of a function in the server's interface, for success and failure. */
USTRUCT()
struct VARNHOLT_API FQPServerErrorResponse
{
	GENERATED_BODY()

	FQPServerErrorResponse() = default;
	explicit FQPServerErrorResponse(int32 responseCode) : ResponseCode(responseCode) {}

	static FQPServerErrorResponse ClientOk(EHttpResponseCodes::Type responseCode);
	static FQPServerErrorResponse Ok(TOptional<EHttpServerResponseCodes> responseCode = {});
	static FQPServerErrorResponse ClientError(
		const FString& errorCode, const FString& errorMessage, EHttpResponseCodes::Type responseCode);
	static FQPServerErrorResponse Error(
		const FString& errorCode, const FString& errorMessage, TOptional<EHttpServerResponseCodes> responseCode = {});

	bool IsError() const { return !ErrorCode.IsEmpty() || !EHttpResponseCodes::IsOk(ResponseCode); }
	/** Resets the response, so that it reports success. */
	void Consume() { *this = FQPServerErrorResponse(); }

	/** HTTP status code. */
	UPROPERTY()
	int32 ResponseCode = 200;
	/** Short code of the error, for programs that evaluate the response. Empty if there is no error. */
	UPROPERTY()
	FString ErrorCode;
	UPROPERTY()
	FString ErrorMessage;
	/** Null if there are no more details. */
	TSharedPtr<FJsonObject> ErrorData;
};
