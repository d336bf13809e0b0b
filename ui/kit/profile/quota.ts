/** How much of the period's allowance is used, in whole percent; more than 100 for an account over its limit. */
export function uploadPercentage(amount: number | undefined, limit: number | null | undefined): number {
  const percentage = Math.floor(((amount ?? 0) * 100) / (limit || Number.POSITIVE_INFINITY));
  return Number.isFinite(percentage) ? percentage : 0;
}
