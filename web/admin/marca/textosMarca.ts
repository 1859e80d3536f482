/*
 * Wording, help and input settings for the brand's text fields, in one table keyed by field name.
 * Each entry is checked against TextoMarca where it is written, and the table is then widened to
 * one read-only record, so every key gives the same optional members to whoever reads it. Help
 * texts and suggestions are functions, so what they show is worked out when they are called and
 * not when the module loads.
 */
import type { ComponentProps } from 'react'
import type { CampoMarca } from '@/admin/marca/PerfilMarca.ts'
import { zonasDelNavegador } from '@/admin/marca/zonasDelNavegador.ts'
import { CLUB_POR_OMISION, nombreImpuesto } from '@/core/empresa/empresaActual.ts'
import { REDES_SOCIALES } from '@/core/enlaces/redesSociales.ts'

interface TextoMarca {
  readonly etiqueta: string
  /** May name the restaurant as the form holds it. */
  readonly ayuda?: (nombre: string) => string
  /** What becomes of the text as it is typed. */
  readonly arreglar?: (valor: string) => string
  readonly entrada?: Pick<
    ComponentProps<'input'>,
    'type' | 'inputMode' | 'autoCapitalize' | 'maxLength' | 'placeholder'
  >
  readonly variasLineas?: boolean
  /** Takes a whole row, also where others stand in two columns. */
  readonly ancho?: boolean
  readonly sugerencias?: () => readonly string[]
}

/**
 * Applied to the currency and country codes as they are typed: “mxn” becomes “MXN”.
 */
const mayusculas = (valor: string) => valor.toUpperCase()
const usuario = { inputMode: 'url', autoCapitalize: 'none' } as const
const AYUDA_RED = () => 'Tu usuario (@turestaurante) o el enlace de tu perfil.'

export const TEXTOS_MARCA = {
  name: { etiqueta: 'Nombre del restaurante', entrada: { maxLength: 120 }, ancho: true },
  tagline: {
    etiqueta: 'Frase de la marca (opcional)',
    entrada: { maxLength: 160, placeholder: 'Ej. Cocina casera desde 1998' },
    ancho: true,
  },
  ticket_footer: {
    etiqueta: 'Pie del ticket',
    // Takes the name from the caller, so the sentence quoted can follow a name that is still being
    // edited.
    ayuda: (nombre) =>
      `Se imprime al final de cada ticket. Si lo dejas vacío: “${nombre} agradece su visita”.`,
    entrada: { maxLength: 500 },
    variasLineas: true,
    ancho: true,
  },
  loyalty_name: {
    etiqueta: 'Nombre del programa de lealtad',
    ayuda: () => `Ej. Club Amigos. Si lo dejas vacío: “${CLUB_POR_OMISION}”.`,
    entrada: { maxLength: 60 },
    ancho: true,
  },
  whatsapp: { etiqueta: 'WhatsApp', entrada: { type: 'tel', placeholder: '+52 55 1234 5678' } },
  phone: { etiqueta: 'Teléfono', entrada: { type: 'tel' } },
  email: { etiqueta: 'Correo', entrada: { type: 'email' } },
  city: { etiqueta: 'Ciudad', entrada: { maxLength: 120 } },
  address: { etiqueta: 'Dirección principal', entrada: { maxLength: 300 }, ancho: true },
  website: {
    etiqueta: 'Sitio web propio',
    ayuda: () => 'Si lo dejas vacío se usa tu dirección de Tavrix.',
    entrada: { ...usuario, placeholder: 'https://' },
  },
  instagram: {
    etiqueta: 'Instagram',
    ayuda: AYUDA_RED,
    entrada: { ...usuario, placeholder: '@turestaurante' },
  },
  facebook: {
    etiqueta: 'Facebook',
    // Help and placeholder both come from REDES_SOCIALES, so they change with it.
    ayuda: () => `El nombre de tu página o un enlace de ${REDES_SOCIALES.facebook.dominios[0]}.`,
    entrada: { ...usuario, placeholder: REDES_SOCIALES.facebook.perfil('turestaurante') },
  },
  tiktok: { etiqueta: 'TikTok', ayuda: AYUDA_RED, entrada: { ...usuario, placeholder: '@turestaurante' } },
  timezone: {
    etiqueta: 'Zona horaria',
    ayuda: () => 'Cada sucursal puede tener la suya (Sucursales).',
    sugerencias: zonasDelNavegador,
  },
  currency: {
    etiqueta: 'Moneda',
    arreglar: mayusculas,
    entrada: { maxLength: 3, placeholder: 'MXN' },
  },
  locale: { etiqueta: 'Idioma y formato', entrada: { autoCapitalize: 'none', placeholder: 'es-MX' } },
  country: { etiqueta: 'País', arreglar: mayusculas, entrada: { maxLength: 2, placeholder: 'MX' } },
  tax_pct: {
    etiqueta: 'Impuesto incluido (%)',
    ayuda: () => `${nombreImpuesto()} que se desglosa en tickets y reportes.`,
    // Drops whatever is not a digit, point or comma: “16 %” becomes “16” and “8,5%” becomes “8,5”.
    // It only filters characters; it does not turn the text into a number.
    arreglar: (texto) => texto.replace(/[^\d.,]/g, ''),
    entrada: { inputMode: 'decimal', placeholder: '16' },
  },
} satisfies Partial<Record<CampoMarca, TextoMarca>> as Readonly<Record<ClaveDeTexto, TextoMarca>>

/**
 * Leaves out the keys that end in _url or _color, which have no wording here. Another key added to
 * CampoMarca needs its own entry above, since the Partial check does not ask for one.
 */
export type ClaveDeTexto = Exclude<CampoMarca, `${string}_url` | `${string}_color`>
