/*
 * Reads the customer book through RPCs and shapes the answers for the views. Rows arrive flat,
 * with the order figures beside the customer's own fields, and clienteDe turns them into the
 * nested form used elsewhere. Each read rejects when the backend reports an error, so callers have
 * to handle that.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import type { Json } from '@/core/backend/esquema.ts'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'
import {
  CLIENTES_POR_PAGINA,
  type PESTANAS_DE_CUENTA,
  type SegmentoCliente,
  type VistaDelLibro,
} from '@/ordering/clientes/vistaDelLibro.ts'

/**
 * A customer as the backend sends him: the figures lie flat instead of under stats, and the
 * addresses are untyped JSON.
 */
type Renglon = Omit<Cliente, 'stats' | 'addresses'> & {
  readonly addresses: Json
  readonly pedidos: number
  readonly gastado: number
  readonly ultimo: string | null
}

/**
 * Taking the four fields out first keeps them from leaking into the result through the rest.
 * Number() makes an amount that arrives as text, say "120.50", the number 120.5. The cast of
 * addresses checks nothing at run time.
 */
const clienteDe = ({ pedidos, gastado, ultimo, addresses, ...cliente }: Renglon): Cliente => ({
  ...cliente,
  addresses: addresses as unknown as Cliente['addresses'],
  stats: { totalOrders: pedidos, totalSpent: Number(gastado), lastOrderDate: ultimo },
})

export async function leerClientes(ids: readonly string[]): Promise<readonly Cliente[]> {
  const { data } = await clienteBackend.rpc('libro_de_clientes', { p_clientes: [...ids] }).throwOnError()
  return (data as readonly Renglon[]).map(clienteDe)
}

/**
 * Used for both the page and the contacts, so the contacts are chosen by the same filters as the
 * list on screen.
 */
const argumentosDe = ({ pestana, segmento, busqueda, orden }: VistaDelLibro) => ({
  p_pestana: pestana,
  p_grupo: segmento,
  p_busca: busqueda,
  p_orden: orden,
})

interface PaginaDelLibro {
  /** On all pages. */
  readonly total: number
  /** The place of the page's first customer, from 1. */
  readonly primero: number
  readonly clientes: readonly Cliente[]
}

export async function leerPagina(vista: VistaDelLibro, pagina: number): Promise<PaginaDelLibro> {
  const { data } = await clienteBackend
    .rpc('pagina_de_clientes', {
      ...argumentosDe(vista),
      p_pagina: pagina,
      p_por_pagina: CLIENTES_POR_PAGINA,
    })
    .throwOnError()
  // The declared shape says Cliente, but the rows are still flat here, hence the cast and the
  // mapping below; total and primero pass through unchanged.
  const { clientes, ...lugar } = conForma<PaginaDelLibro>(data)
  return { ...lugar, clientes: (clientes as unknown as readonly Renglon[]).map(clienteDe) }
}

interface CifrasDelLibro {
  /** Of the whole book. */
  readonly pestanas: Readonly<Record<(typeof PESTANAS_DE_CUENTA)[number]['valor'], number>>
  readonly grupos: Readonly<Record<SegmentoCliente, number>>
  /** Of the tab and group in view, whatever is searched. */
  readonly clientes: number
  readonly pedidos: number
  readonly gastado: number
}

/**
 * Takes the tab and the group but no search text, so a new search does not call for new figures.
 */
export async function leerCifras(pestana: string, segmento: SegmentoCliente): Promise<CifrasDelLibro> {
  const { data } = await clienteBackend
    .rpc('cifras_de_clientes', { p_pestana: pestana, p_grupo: segmento })
    .throwOnError()
  return conForma<CifrasDelLibro>(data)
}

export type Contacto = Pick<Cliente, 'id' | 'phone' | 'email'>

export interface ContactosDelLibro {
  /** The list in view, with all its pages. */
  readonly clientes: readonly Contacto[]
  /** Who in the whole book has refused promotions. */
  readonly negados: readonly Omit<Contacto, 'id'>[]
}

/**
 * Sends the filters without a page number.
 */
export async function leerContactos(vista: VistaDelLibro): Promise<ContactosDelLibro> {
  const { data } = await clienteBackend.rpc('contactos_de_clientes', argumentosDe(vista)).throwOnError()
  return conForma<ContactosDelLibro>(data)
}
