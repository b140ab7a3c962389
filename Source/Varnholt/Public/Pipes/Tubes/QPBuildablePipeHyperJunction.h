#pragma once

#include "Pipes/Tubes/QPBuildablePipeHyperAttachment.h"
#include "Pipes/Tubes/QPPipeHyperJunctionInfo.h"
#include "Pipes/Tubes/QPTubeWay.h"
#include "QPBuildablePipeHyperJunction.generated.h"

class USplineComponent;

/** Which of the junction's paths the traveller takes. */
USTRUCT()
struct VARNHOLT_API FQPPipeHyperJunctionPipeData : public FQPPipeHyperBasePipeData
{
	GENERATED_BODY()

	UPROPERTY()
	int32 TravelRouteIndex = 0;
};

/** A way through a junction. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPPipeHyperJunctionPath
{
	GENERATED_BODY()

	UPROPERTY(VisibleAnywhere, BlueprintReadWrite)
	TObjectPtr<UQPPipeConnectionComponentBase> Connection0;
	UPROPERTY(VisibleAnywhere, BlueprintReadWrite)
	TObjectPtr<UQPPipeConnectionComponentBase> Connection1;
	UPROPERTY(VisibleAnywhere, BlueprintReadWrite)
	TObjectPtr<USplineComponent> SplineComponent;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(
	FOnPipeHyperJunctionConnectionInfoChanged, const FQPPipeHyperJunctionConnectionInfo&, connectionInfo);

/**
 * Where more than two tubes meet. Travellers choose their exit on the way to it; the others take the default one.
 *
 * Content brings the connections, and the paths between them.
 */
UCLASS()
class VARNHOLT_API AQPBuildablePipeHyperJunction : public AQPBuildablePipeHyperAttachment, public IQPPipeHyperInterface
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Of all connections. Those that nobody has written on have a number. */
	UFUNCTION(BlueprintPure)
	TArray<FQPPipeHyperJunctionConnectionInfo> GetConnectionInfoList() const;
	/** Of those that can be reached from there. */
	UFUNCTION(BlueprintPure)
	TArray<FQPPipeHyperJunctionConnectionInfo> GetConnectionInfoListForConnection(
		UQPPipeConnectionComponentBase* connectionEnteredThrough) const;
	/** Null when no path begins there. */
	UFUNCTION(BlueprintPure)
	UQPPipeConnectionComponentBase* GetDefaultOutputConnection(UQPPipeConnectionComponentBase* connectionEnteredThrough) const;
	/** Somebody writes on an exit. */
	UFUNCTION(BlueprintCallable, BlueprintAuthorityOnly)
	void UpdateConnectionInfo(const FQPPipeHyperJunctionConnectionInfo& connectionInfo);

	UPROPERTY(BlueprintAssignable)
	FOnPipeHyperJunctionConnectionInfoChanged OnConnectionInfoChanged;

	TArray<TPair<UQPPipeConnectionComponentBase*, float>> GetPossibleConnectionsToTransitionThrough(
		AQPCharacterPlayer* player, UQPPipeConnectionComponentBase* enteredThrough) override;
	EPipeHyperEnterResult OnPipeEnterReal(AQPCharacterPlayer* player, UQPPipeConnectionComponentBase* enteredThrough,
		FPipeHyperTravelData& out_data, const FPipeHyperTravelData& hint) override;
	float GetLengthAlongPipe(AQPCharacterPlayer* player, const FPipeHyperTravelData& data) override;
	void GetLocationAndRotationAlongPipe(AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float distance,
		FVector& out_location, FVector& out_direction) override;
	bool FindDistanceClosestToWorldLocation(AQPCharacterPlayer* player, const FVector& location, const FVector& velocity,
		FPipeHyperTravelData& out_data, float& out_distance) override;
	UQPPipeConnectionComponentBase* GetConnectionToTransitThrough(
		AQPCharacterPlayer* player, const FPipeHyperTravelData& data, float distance, float& inout_exitOffset) override;

	/** Content fills them in, on every machine. */
	UPROPERTY(VisibleAnywhere, BlueprintReadWrite)
	TArray<FQPPipeHyperJunctionPath> JunctionPaths;

protected:
	/** The label's argument is the number of the exit. */
	UPROPERTY(EditDefaultsOnly)
	FQPPipeHyperJunctionConnectionInfo DefaultConnectionInfo;

private:
	FQPTubeWay GetWay(int32 path) const;
	/** Empty, and the trip ends there, for a path that content has no more. */
	FQPTubeWay GetWay(const FPipeHyperTravelData& data) const;
	UFUNCTION()
	void OnRep_ConnectionInfoList();

	UPROPERTY(VisibleAnywhere, SaveGame, ReplicatedUsing = OnRep_ConnectionInfoList)
	TArray<FQPPipeHyperJunctionConnectionInfo> ConnectionInfoList;
};
