const SISTEMAS: readonly (readonly [RegExp, string])[] = [
  [/Windows/, 'Windows'],
  [/Android/, 'Android'],
  [/iPhone|iPad/, 'iOS'],
  [/Mac/, 'Mac'],
]

/** What this device runs on, as people call it; null for anything else. */
export function sistemaDelEquipo(): string | null {
  const agente = globalThis.navigator?.userAgent ?? ''
  return SISTEMAS.find(([patron]) => patron.test(agente))?.[1] ?? null
}
