/*
 * Writes questions and answers from the branches and from what `seOfrece` says of the company.
 * Those about branches come first and vanish when there are none; the rest depend only on what is
 * offered. `modosDePedir` serves as a test here: its empty text drops the questions about delivery
 * and payment. The helpers receive lists already filtered, by pickup or by known hours.
 */
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { unirConY } from '@/core/texto/unirConY.ts'
import { modosDePedir } from '@/site/pedidos/comoSePide.ts'
import type { SucursalPublica } from '@/site/sucursales/SucursalPublica.ts'

export interface Pregunta {
  readonly q: string
  readonly a: string
}

type Sucursal = Pick<SucursalPublica, 'slug' | 'ciudad' | 'zona' | 'direccion' | 'horario'>

/** What guests always ask, answered with what is known of the restaurant. */
export function preguntasAutomaticas(
  sucursales: readonly Sucursal[],
  empresa: string,
  ciudad: string,
  hayWhatsApp: boolean,
): readonly Pregunta[] {
  // The order here is the order on the page. An entry that does not apply spreads an empty array
  // and leaves no gap.
  return [
    ...deSucursales(sucursales, empresa, ciudad),
    {
      q: 'Es mi primera vez, ¿qué pido?',
      a: hayWhatsApp
        ? 'Revisa los favoritos de la casa en el menú, o escríbenos por WhatsApp y con gusto te recomendamos.'
        : 'Revisa los favoritos de la casa en el menú o pregúntanos en sucursal y con gusto te recomendamos.',
    },
    ...(seOfrece('promociones')
      ? [{ q: '¿Tienen promociones?', a: 'Sí. Revisa la sección de promociones para ver las vigentes.' }]
      : []),
    ...(modosDePedir()
      ? [
          {
            q: '¿Qué formas de pago aceptan?',
            a: seOfrece('tarjeta')
              ? 'Aceptamos efectivo y, en los pedidos por el sitio web, pago con tarjeta en línea de forma segura.'
              : 'En los pedidos por el sitio web pagas al recibir tu pedido. Pregúntanos por otras formas de pago.',
          },
        ]
      : []),
  ]
}

function deSucursales(sucursales: readonly Sucursal[], empresa: string, ciudad: string): readonly Pregunta[] {
  // The first branch stands for the only one, and is used as such below just where `varias` is
  // false. Its absence means an empty list.
  const [unica] = sucursales
  if (!unica) return []
  // Counts all branches, before those without hours are left out, so that one remaining schedule
  // still carries its branch's name.
  const varias = sucursales.length > 1
  const conHorario = sucursales.filter(({ horario }) => horario)
  // A branch that has given no address is found by its quarter.
  const direcciones = sucursales
    .map(({ zona, direccion }) => (direccion ? `${zona} (${direccion})` : zona))
    .join('; ')
  return [
    ...(modosDePedir()
      ? [
          {
            // The restaurant's city is said only of branches that are there.
            q: `¿Tienen servicio a domicilio${ciudad && sucursales.every((una) => una.ciudad === ciudad) ? ` en ${ciudad}` : ''}?`,
            a: comoSeEntrega(sucursales.filter(({ slug }) => seOfrece('recoger', slug))),
          },
        ]
      : []),
    {
      q: '¿Dónde están ubicados?',
      a: varias
        ? `Tenemos ${sucursales.length} sucursales: ${direcciones}.`
        : `En ${unica.direccion || unica.zona}.`,
    },
    ...(conHorario.length > 0
      ? [{ q: `¿Cuál es el horario de ${empresa}?`, a: horarios(conHorario, varias) }]
      : []),
  ]
}

/**
 * For Roma and Cancún, `donde` reads "en nuestras sucursales de Roma y Cancún". It is built even
 * when `zonas` is empty, but then `zonas &&` yields an empty text and the sentence ends without
 * it.
 */
function comoSeEntrega(paraRecoger: readonly Sucursal[]): string {
  const zonas = unirConY(paraRecoger.map(({ zona }) => zona))
  const donde = `en ${paraRecoger.length > 1 ? 'nuestras sucursales de' : 'nuestra sucursal de'} ${zonas}`
  // Delivery is asked of the site as a whole, whereas the pickup branches were chosen one by one.
  // As the caller asks only where some way of ordering exists, a no here can still point to
  // pickup.
  if (!seOfrece('domicilio')) {
    return `Por ahora no. Haz tu pedido en este sitio y recógelo${zonas && ` ${donde}`}.`
  }
  return `Sí. Haz tu pedido en este sitio: lo llevamos a domicilio dentro de nuestra zona de reparto${zonas && ` y también puedes recoger ${donde}`}.`
}

/** Each with its branch, also where only one of several has told its hours. */
function horarios(sucursales: readonly Sucursal[], varias: boolean): string {
  // A single branch gives just "24 horas."; two give "Roma: 24 horas; Cancún: 9 a 23 h."
  const cada = sucursales.map(({ zona, horario }) => (varias ? `${zona}: ${horario}` : horario))
  return `${cada.join('; ')}.`
}
