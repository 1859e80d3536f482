import type { DominioSitio } from '@/builder/dominios/DominioSitio.ts'

export type EstadoPaso = 'listo' | 'actual' | 'esperando' | 'pendiente'

export interface EstadoDominio {
  readonly dnsBien: boolean
  readonly esSuyo: boolean
  /** The record of ownership is still to be written. */
  readonly faltaTxt: boolean
  readonly registrosListos: boolean
  readonly activo: boolean
  readonly responde: boolean
  /** Whoever types the address reaches the site. */
  readonly enLinea: boolean
  readonly raizLista: boolean
}

export function estadoDominio({ estado, verificado, propiedad, guia }: DominioSitio): EstadoDominio {
  const dnsBien = guia?.dns.ok === true
  const esSuyo = propiedad ? propiedad.verificada : verificado
  const activo = estado === 'activo'
  const responde = guia?.sitio === true
  const registrosListos = dnsBien && esSuyo
  return {
    dnsBien,
    esSuyo,
    faltaTxt: Boolean(propiedad?.registro) && !esSuyo,
    registrosListos,
    activo,
    responde,
    enLinea: registrosListos && activo && responde,
    raizLista: !guia?.raiz.aplica || guia.raiz.ok,
  }
}

/** The states of the three steps after the first, which is done by having the domain here. */
export function pasosDominio(
  dominio: DominioSitio,
): Readonly<Record<'registros' | 'sitio' | 'raiz', EstadoPaso>> {
  const { registrosListos, enLinea, raizLista } = estadoDominio(dominio)
  const siFalta = (antes: boolean, espera: EstadoPaso) => (antes ? espera : 'pendiente')
  return {
    registros: registrosListos ? 'listo' : 'actual',
    sitio: enLinea ? 'listo' : siFalta(registrosListos, 'esperando'),
    raiz: enLinea && raizLista ? 'listo' : siFalta(enLinea, 'actual'),
  }
}

/** The domains that are looked at again by themselves. */
export function porConectar(dominios: readonly DominioSitio[]): string[] {
  return dominios
    .filter((dominio) => {
      const { dnsBien, activo, responde, raizLista } = estadoDominio(dominio)
      return !(dnsBien && activo && responde && raizLista)
    })
    .map(({ host }) => host)
}
