import { guardarCopia, leerCopia } from '@/core/local/copias.ts'

/** Keeps the branch's open accounts as the screen that loaded them holds them. */
export function guardarCuentas(branchId: string, registro: object): Promise<void> {
  return guardarCopia(`cuentas:${branchId}`, { ...registro, guardadoEn: Date.now() })
}

export function leerCuentasGuardadas<Registro extends object>(
  branchId: string,
): Promise<(Registro & { guardadoEn: number }) | undefined> {
  return leerCopia(`cuentas:${branchId}`)
}
