/** Milliseconds on a clock that all threads share and that stands still while the machine sleeps. */
export const ahora = (): number => Number(process.hrtime.bigint() / 1_000_000n)
