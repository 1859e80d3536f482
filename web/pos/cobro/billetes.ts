const DE_MEXICO = [100, 200, 500, 1000] as const

/** The notes that people pay a meal with, by currency. */
const BILLETES: Readonly<Record<string, readonly number[]>> = {
  COP: [10_000, 20_000, 50_000, 100_000],
  PEN: [20, 50, 100, 200],
  CLP: [2_000, 5_000, 10_000, 20_000],
  ARS: [1_000, 2_000, 10_000, 20_000],
  USD: [10, 20, 50, 100],
  GTQ: [20, 50, 100, 200],
  CRC: [2_000, 5_000, 10_000, 20_000],
  DOP: [200, 500, 1_000, 2_000],
  EUR: [10, 20, 50, 100],
}

export const billetes = (moneda: string): readonly number[] => BILLETES[moneda] ?? DE_MEXICO
