/*
 * Turns the data of a sale and the restaurant's design into a flat list of ticket blocks, without
 * printing anything. Each section is a function with the same parameters that returns its own
 * blocks, or an empty list when it has nothing to show. armarBloquesTicket runs them in the order
 * the design gives, adds the fixed closing lines and then thins out the spaces. Text passes
 * through line helpers made for the column count of the paper.
 */
import { propinasSugeridas } from '@/core/dinero/propinasSugeridas.ts'
import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'
import { nombreImpuesto, paisEmpresa } from '@/core/empresa/empresaActual.ts'
import { urlLogotipoPlataforma } from '@/core/tema/urlLogotipoPlataforma.ts'
import { type DatosTicket, PAGADO_EN_LINEA } from '@/printing/DatosTicket.ts'
import type { DisenoTicket, SeccionTicket } from '@/printing/DisenoTicket.ts'
import type { BloqueTicket } from '@/printing/ticket/BloqueTicket.ts'
import { columnasDe } from '@/printing/ticket/papel.ts'
import { type Renglones, renglonesDe } from '@/printing/ticket/renglones.ts'
import {
  enPorciento,
  montoTicket,
  redondear,
  sitioImpreso,
  telefonoTicket,
  usuarioRed,
} from '@/printing/ticket/textoTicket.ts'
import { urlQrTicket } from '@/printing/ticket/urlQrTicket.ts'

/**
 * Sections only return blocks and do not look at each other, which is why the design can order
 * them freely.
 */
type Seccion = (datos: DatosTicket, diseno: DisenoTicket, renglones: Renglones) => BloqueTicket[]

const ESPACIO: BloqueTicket = { t: 'espacio' }
const LINEA: BloqueTicket = { t: 'linea' }
/**
 * Shares of the paper's width; bloquesAEscPos turns them into dots.
 */
const ANCHO_LOGO = { chico: 0.4, mediano: 0.6, grande: 0.85 } as const

/** The ticket as the restaurant has designed it. */
export function armarBloquesTicket(datos: DatosTicket, diseno: DisenoTicket): BloqueTicket[] {
  const renglones = renglonesDe(columnasDe(diseno.anchoPapel))
  const bloques: BloqueTicket[] = [
    ...diseno.orden.flatMap((seccion) => SECCIONES[seccion](datos, diseno, renglones)),
    ESPACIO,
    { t: 'texto', texto: 'Powered by', alinear: 'centro', chico: true },
    { t: 'logo', url: urlLogotipoPlataforma, fraccion: 0.3 },
    { t: 'texto', texto: dominioRaiz(), alinear: 'centro', chico: true },
  ]
  // Sections keep their distance without knowing their neighbours: one space between two is enough.
  const conTexto = bloques.findIndex(({ t }) => t !== 'espacio')
  // Spaces before the first real block go, and of several in a row only the last stays: space,
  // space, text becomes space, text. The closing lines guarantee that a block other than a space
  // is found and that the list does not end in one.
  return bloques.filter(
    ({ t }, lugar) => lugar >= conTexto && (t !== 'espacio' || bloques[lugar + 1]?.t !== 'espacio'),
  )
}

const encabezado: Seccion = ({ empresa, sucursal, variasSucursales }, diseno, { centrado }) => {
  const d = diseno.encabezado
  // A design that asks for a logo the company does not have prints the name in its place, even
  // with the name switched off, so the ticket still says whose it is.
  const sinLogo = d.logo && !empresa.logoUrl
  const telefono = d.telefonoSucursal && telefonoTicket(sucursal?.telefono)
  // The branch name is hidden only by an explicit false in variasSucursales; when that is
  // undefined, the name is printed.
  const bloques: BloqueTicket[] = [
    ...(d.logo && empresa.logoUrl
      ? [{ t: 'logo', url: empresa.logoUrl, fraccion: ANCHO_LOGO[d.tamanoLogo] } as const]
      : []),
    ...(d.nombre || sinLogo ? centrado(empresa.nombre, { negrita: true, grande: d.nombreGrande }) : []),
    ...centrado(d.frase),
    ...centrado(d.razonSocial),
    ...(d.rfc ? centrado(`${paisEmpresa().idFiscal}: ${d.rfc}`) : []),
    ...centrado(d.direccionFiscal),
    ...(d.sucursal && sucursal?.nombre && variasSucursales !== false
      ? centrado(`Sucursal ${sucursal.nombre}`)
      : []),
    ...(d.direccionSucursal ? centrado(sucursal?.direccion ?? '') : []),
    ...(telefono ? centrado(`Tel. ${telefono}`) : []),
  ]
  // The space belongs to the heading, so an empty heading leaves none behind.
  return bloques.length > 0 ? [...bloques, ESPACIO] : []
}

const cuenta: Seccion = (datos, diseno, { centrado }) => {
  const d = diseno.datos
  // Null, an empty text and 0 all give no line, so a ticket with 0 people does not print
  // "Personas: 0".
  const conNombre = (nombre: string, valor: string | number | null) =>
    valor ? centrado(`${nombre}: ${valor}`) : []
  // The folio appears in one of two forms, large without a label or normal with one; folioGrande
  // decides between them and folio switches off both.
  return [
    ...(datos.provisional
      ? [...centrado('TICKET PROVISIONAL', { negrita: true }), ...centrado('Venta registrada sin internet')]
      : []),
    ...centrado(d.titulo, { negrita: true }),
    ...(d.folio && d.folioGrande ? centrado(datos.folio ?? '', { negrita: true, grande: true }) : []),
    ...(d.folio && !d.folioGrande ? conNombre('Folio', datos.folio) : []),
    ...(d.tipo ? centrado(datos.tipo ?? '') : []),
    ...(d.cliente ? conNombre('Cliente', datos.cliente) : []),
    ...(d.mesero ? conNombre('Atendio', datos.mesero) : []),
    ...(d.personas ? conNombre('Personas', datos.personas) : []),
    ...(d.fecha ? centrado(datos.fecha) : []),
  ]
}

const platillos: Seccion = ({ pedidos }, diseno, { centrado, par, detalle, nota }) => {
  const d = diseno.platillos
  // Orders are numbered only when there is more than one. The unit price is derived from the
  // subtotal, so 3 for 150 shows 50 each, and is left out for a single piece, where it would
  // repeat the amount.
  const renglones = pedidos.flatMap(({ items }, lugar) => [
    ...(pedidos.length > 1 ? centrado(`--- Pedido ${lugar + 1} ---`) : []),
    ...items.flatMap(({ cantidad, nombre, subtotal, notas }) => [
      ...par(`${cantidad}x ${nombre}`, montoTicket(subtotal)),
      ...(d.precioUnitario && cantidad > 1
        ? [detalle(`${cantidad} x ${montoTicket(subtotal / cantidad)}`)]
        : []),
      ...(d.notas ? nota(notas ?? '') : []),
    ]),
  ])
  return [LINEA, ...renglones, LINEA]
}

const totales: Seccion = ({ importes, pagadoEnLinea, tasaIva }, diseno, { centrado, par }) => {
  const d = diseno.totales
  const { envio, descuento, motivoDescuento, saldo, propina, total } = importes
  // The amount without the tip is the basis for both the tax and the suggested tips.
  const neto = redondear(total - propina)
  const desglosado = d.iva === 'desglosado'
  // Prices include the tax, so the base is divided out: 116 at a rate of 0.16 gives 100. The tax
  // line prints neto less base, 16 here, and not a product rounded by itself, so the two lines add
  // up to neto.
  const base = redondear(neto / (1 + tasaIva))
  const motivo = motivoDescuento ? ` (${motivoDescuento})` : ''
  // With none of these the subtotal would equal the total and is not printed.
  const conSubtotal = envio > 0 || descuento > 0 || saldo > 0 || propina > 0 || desglosado
  // The subtotal is worked back from the total by undoing each adjustment. With a total of 130,
  // discount 10, tip 20 and delivery 30 it is 130 + 10 - 20 - 30 = 90, and the lines below lead
  // from 90 back to 130. A new kind of charge has to enter this sum too, or the printed column no
  // longer adds up. Suggested tips are left out once a tip is included or the order was paid
  // online.
  return [
    ...(conSubtotal ? par('SUBTOTAL', montoTicket(total + descuento + saldo - propina - envio)) : []),
    ...(envio > 0 ? par('ENVIO', montoTicket(envio)) : []),
    ...(descuento > 0 ? par(`DESCUENTO${motivo}`, montoTicket(-descuento)) : []),
    ...(saldo > 0 ? par('SALDO', montoTicket(-saldo)) : []),
    ...(desglosado && tasaIva > 0
      ? [
          ...par(`Base sin ${nombreImpuesto()}`, montoTicket(base)),
          ...par(`${nombreImpuesto()} ${enPorciento(tasaIva)}%`, montoTicket(neto - base)),
        ]
      : []),
    ...(propina > 0 ? par('PROPINA', montoTicket(propina)) : []),
    ...par('TOTAL', montoTicket(total), { negrita: true, grande: d.totalGrande }),
    ...(pagadoEnLinea ? centrado(PAGADO_EN_LINEA, { negrita: true }) : []),
    ...(d.iva === 'incluido' ? centrado(`Precios con ${nombreImpuesto()} incluido`) : []),
    ...(d.propinaSugerida.length > 0 && propina <= 0 && !pagadoEnLinea
      ? [
          ESPACIO,
          ...centrado('Propina sugerida'),
          ...propinasSugeridas(neto, d.propinaSugerida).flatMap(({ porcentaje, monto }) =>
            centrado(`${porcentaje}%: ${montoTicket(monto)}`),
          ),
        ]
      : []),
  ]
}

const qr: Seccion = (datos, diseno, { centrado }) => {
  const url = urlQrTicket(diseno, datos)
  // Without an address the caption and the space go as well as the code.
  return url ? [ESPACIO, ...centrado(diseno.qr.texto, { negrita: true }), { t: 'qr', datos: url }] : []
}

const pie: Seccion = ({ empresa, sucursal }, diseno, { centrado }) => {
  const d = diseno.pie
  // The design's own text comes first, then the company's, then a default with its name. Trimming
  // makes a text of blanks count as missing.
  const texto = d.texto.trim() || empresa.pie?.trim() || `${empresa.nombre} agradece su visita`
  // The branch's phone has precedence; the company's number serves only when the branch has none.
  const whatsapp = d.whatsapp && telefonoTicket(sucursal?.telefono || empresa.whatsapp)
  const redes = [
    ['IG', empresa.instagram],
    ['FB', empresa.facebook],
    ['TikTok', empresa.tiktok],
  ] as const
  // In the split, \r\n has to stand before the single characters, or one Windows line break would
  // count as two and give an empty line between.
  return [
    ESPACIO,
    ...texto.split(/\r\n|\r|\n/).flatMap((linea) => centrado(linea)),
    ...(whatsapp ? centrado(`WhatsApp: ${whatsapp}`) : []),
    ...(d.redes
      ? redes.flatMap(([red, perfil]) => (usuarioRed(perfil) ? centrado(`${red} ${usuarioRed(perfil)}`) : []))
      : []),
    ...(d.sitio ? centrado(sitioImpreso(empresa.sitio ?? '')) : []),
    ...(d.leyenda ? [ESPACIO, ...centrado(d.leyenda)] : []),
  ]
}

/**
 * The type requires an entry for each section a design can name, so a new one without a function
 * does not compile. The table may stand below its user because it is read only when a ticket is
 * built.
 */
const SECCIONES: Readonly<Record<SeccionTicket, Seccion>> = {
  encabezado,
  datos: cuenta,
  platillos,
  totales,
  qr,
  pie,
}
