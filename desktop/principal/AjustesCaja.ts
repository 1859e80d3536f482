import { DOMINIO_PROPIO } from '../DOMINIO_PROPIO.ts'

/** What the environment decides about a run of the register. Nothing else can. */
export interface AjustesCaja {
  /** The platform's own domain; restaurants live in its sub-domains. */
  readonly dominio: string
  /** Opens this origin in place of the restaurant's that this register belongs to. */
  readonly origenForzado: string | null
  readonly herramientas: boolean
  readonly sinCopia: boolean
  readonly sinActualizar: boolean
}

export function leerAjustesCaja(entorno: NodeJS.ProcessEnv, empaquetada: boolean): AjustesCaja {
  const forzada = entorno.TAVRIX_CAJA_URL
  if (forzada) {
    console.warn(
      `[caja] AVISO: TAVRIX_CAJA_URL=${forzada} fuerza el restaurante (solo para soporte/pruebas).`,
    )
  }
  const origenForzado = URL.parse(forzada ?? '')?.origin
  return {
    dominio: (entorno.TAVRIX_DOMAIN || DOMINIO_PROPIO).toLowerCase(),
    origenForzado: origenForzado && origenForzado !== 'null' ? origenForzado : null,
    herramientas: !empaquetada || entorno.TAVRIX_CAJA_DEVTOOLS === '1',
    sinCopia: entorno.TAVRIX_CAJA_SIN_COPIA === '1',
    sinActualizar: entorno.TAVRIX_CAJA_SIN_ACTUALIZAR === '1',
  }
}
