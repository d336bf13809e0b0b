/** What the service keeps for the user interface: how often something was shown, and which trials are open to the user. */
import { type Trace, traceAsync } from '../../core/trace';
import { CoreEntityTypes } from '../contracts/constants';
import type { NodeChange } from '../contracts/graph';
import { connect } from './contexts';
import { nodeFromService } from './shared';
import type { ConverterParams, NodeConverter } from './types';

interface PromotionStatus {
  promotionId?: string | null;
  optedOut?: boolean | null;
  shownCount?: number | null;
  timeLastShown?: number | null;
}
const { Promotion, BetaFeature } = CoreEntityTypes;
const PROMOTION = 'Promotion:';
const FEATURE = 'BetaFeature:';
const promotionRef = (guid: string) => ({ id: PROMOTION + guid, type: Promotion });

async function promotionFromService(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  syncContext: string,
  status: PromotionStatus,
): Promise<boolean> {
  const { promotionId, optedOut, shownCount, timeLastShown } = status;
  // Missing values get defaults, so the stored node has a definite value in each field for
  // `promotionToService` to compare with.
  const NodeFields = {
    optedOut: optedOut ?? false,
    shownCount: shownCount ?? 0,
    timeLastShown: timeLastShown ?? 0,
  };
  const ref = promotionRef(promotionId ?? '');
  const node = nodeFromService(ref, { version: 1, label: promotionId ?? '', NodeFields });
  return !(await graphTransaction.replaceNodeAndEdges(trc, syncContext, node));
}
/**
 * Sends an opt-out and a showing, each only if it is news compared with the stored node, and then
 * stores the status that the service answers with. The count is never sent; the new one comes back
 * with that status.
 */
async function promotionToService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  id: string,
  { NodeFields = {} }: NodeChange,
): Promise<boolean> {
  const { utilityStore, token } = await connect(trc, params, syncContext);
  const guid = id.slice(PROMOTION.length);
  const stored = await params.graphTransaction.getNode(trc, null, promotionRef(guid));
  // Works in one direction only: taking back an opt-out isn't sent, nor is one that is already
  // stored.
  const optsOut = NodeFields.optedOut === true && !stored?.NodeFields.optedOut;
  // The time itself isn't sent; a changed one stands for one showing. With 100 stored, a change to
  // 200 is reported, while 100 again, 0 or no time is not.
  const isShown =
    Boolean(NodeFields.timeLastShown) && stored?.NodeFields.timeLastShown !== NodeFields.timeLastShown;
  if (optsOut) await utilityStore.promotionOptedOut(trc, token, guid);
  if (isShown) await utilityStore.promotionsShown(trc, token, [guid]);
  if (optsOut || isShown) {
    // If the service returns no status, the stored node stays as it is.
    const [status] = await utilityStore.getPromotionStatus(trc, token, [guid]);
    if (status) await promotionFromService(trc, params, syncContext, status);
  }
  return true;
}
/**
 * Makes a handler that does nothing and gives a fixed answer, for operations that need no call to
 * the service.
 */
const quiet = (answer: boolean) => async () => answer;
export const PromotionConverter = {
  nodeType: Promotion,
  convertGuidFromService: (guid: string) => PROMOTION + guid,
  convertGuidToService: (id: string) => id.slice(PROMOTION.length),
  convertFromService: traceAsync(Promotion, promotionFromService),
  createOnService: traceAsync(Promotion, quiet(true)),
  updateToService: traceAsync(Promotion, promotionToService),
  deleteFromService: traceAsync(Promotion, quiet(false)),
  applyEdgeChangesToService: quiet(false),
} satisfies NodeConverter;

async function featureFromService(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  syncContext: string,
  feature: { featureKey?: unknown; isAvailable?: boolean | null },
): Promise<boolean> {
  // A key that isn't a number becomes -1, so such a feature is stored under `BetaFeature:-1`.
  const betaFeatureKey = typeof feature.featureKey === 'number' ? feature.featureKey : -1;
  const node = nodeFromService(
    { id: `${FEATURE}${betaFeatureKey}`, type: BetaFeature },
    { version: 1, NodeFields: { betaFeatureKey, isAvailable: feature.isAvailable ?? false } },
  );
  return !(await graphTransaction.replaceNodeAndEdges(trc, syncContext, node));
}
/**
 * Features only flow from the service to the device. Creating and updating answer true without
 * sending anything; deleting and edge changes answer false.
 */
export const BetaFeatureConverter = {
  nodeType: BetaFeature,
  convertGuidFromService: (guid: string) => FEATURE + guid,
  convertGuidToService: (id: string) => id.slice(FEATURE.length),
  convertFromService: traceAsync(BetaFeature, featureFromService),
  createOnService: traceAsync(BetaFeature, quiet(true)),
  updateToService: traceAsync(BetaFeature, quiet(true)),
  deleteFromService: traceAsync(BetaFeature, quiet(false)),
  applyEdgeChangesToService: quiet(false),
} satisfies NodeConverter;
