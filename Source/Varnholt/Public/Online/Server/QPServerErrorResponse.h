#pragma once

#include "HttpServerConstants.h"
#include "Interfaces/IHttpResponse.h"
#include "Misc/Optional.h"
#include "Templates/SharedPointer.h"
#include "UObject/Class.h"
#include "QPServerErrorResponse.generated.h"

class FJsonObject;

/** What a function of the server's interface says when it is done, well or not. */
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
	/** Makes it one that says that all is well. */
	void Consume() { *this = FQPServerErrorResponse(); }

	/** That of the web. */
	UPROPERTY()
	int32 ResponseCode = 200;
	/** For programs; empty for no error. */
	UPROPERTY()
	FString ErrorCode;
	UPROPERTY()
	FString ErrorMessage;
	/** Null when there is no more to say. */
	TSharedPtr<FJsonObject> ErrorData;
};
