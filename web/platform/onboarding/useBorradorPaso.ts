import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { recordadoEnPestana, recordarEnPestana } from '@/core/local/memoriaDePestana.ts'
import { claveBorradorOnboarding } from '@/platform/onboarding/claveBorradorOnboarding.ts'
import type { IdPaso } from '@/platform/onboarding/pasosOnboarding.ts'

interface OpcionesDeBorrador<Valor, Guardado> {
  /** What of the form is stored; by default all of it. */
  readonly guardar?: (valor: Valor) => Guardado
  /** The form as it goes on from what was stored. */
  readonly restaurar?: (guardado: Guardado) => Valor
}

/**
 * What is typed into a step, kept by this tab until the step is saved. `vacio` makes the form with which it begins;
 * only what somebody changes in it makes a draft.
 */
export function useBorradorPaso<Valor, Guardado = Valor>(
  paso: IdPaso,
  vacio: () => Valor,
  { guardar, restaurar }: OpcionesDeBorrador<Valor, Guardado> = {},
) {
  const [{ clave, inicial, restaurado }] = useState(() => {
    const empresa = idEmpresaActual()
    const clave = empresa && claveBorradorOnboarding(empresa, paso)
    const guardado = clave ? leer(clave) : null
    if (guardado === null) return { clave, inicial: vacio(), restaurado: false }
    const inicial = restaurar ? restaurar(guardado as Guardado) : (guardado as Valor)
    return { clave, inicial, restaurado: true }
  })
  const [valor, setValor] = useState(inicial)
  const terminado = useRef(false)

  const conservar = useEffectEvent((valor: Valor) => {
    if (clave && !terminado.current && valor !== inicial)
      recordarEnPestana(clave, JSON.stringify(guardar ? guardar(valor) : valor))
  })
  useEffect(() => conservar(valor), [valor])

  /** Ends the draft, once the step is saved. */
  const limpiar = useCallback(() => {
    terminado.current = true
    if (clave) recordarEnPestana(clave, null)
  }, [clave])

  return { valor, setValor, limpiar, restaurado }
}

function leer(clave: string): unknown {
  try {
    return JSON.parse(recordadoEnPestana(clave) ?? 'null')
  } catch {
    return null
  }
}
