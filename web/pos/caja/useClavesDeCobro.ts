import { useMemo, useRef } from 'react'
import type { ClavesDeCobro } from '@/pos/caja/CobroDeCuenta.tsx'
import { nuevaClave } from '@/pos/cobro/cobroCaja.ts'

/** Keeps the key of an account's charge until it is forgotten, or another account asks for one. */
export function useClavesDeCobro(): ClavesDeCobro {
  const actual = useRef<{ readonly cuenta: string; readonly clave: string } | null>(null)
  return useMemo(
    () => ({
      para({ key }) {
        if (actual.current?.cuenta !== key) actual.current = { cuenta: key, clave: nuevaClave('cobro') }
        return actual.current.clave
      },
      olvidar() {
        actual.current = null
      },
    }),
    [],
  )
}
