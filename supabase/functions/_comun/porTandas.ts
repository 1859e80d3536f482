/** Well within the time that a call of the scheduler has. */
const LIMITE_MS = 50_000

/**
 * Does what is due, a batch at a time, until nothing is left: with thousands of restaurants one batch at each call of the
 * scheduler would fall behind by hours. What the time does not reach is the next call's.
 */
export async function porTandas<T>(
  tomar: () => Promise<readonly T[]>,
  hacer: (cosa: T) => Promise<unknown>,
): Promise<void> {
  const fin = Date.now() + LIMITE_MS
  for (let tanda = await tomar(); tanda.length > 0; tanda = Date.now() < fin ? await tomar() : []) {
    await Promise.all(tanda.map(hacer))
  }
}
