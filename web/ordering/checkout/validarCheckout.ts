/*
 * Checks a checkout form and gives one message for each field that stops the order.
 * validarCheckout builds the messages from plain values, leaving the address to errorDeDireccion,
 * and primerError then picks the one to show first. Nothing is kept between calls, and a form with
 * nothing missing gives an empty object.
 */
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { esTelefono, siEsDeFuera, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import type { Cobertura } from '@/ordering/checkout/coberturaEntrega.ts'

/** The fields in the order in which the page asks for them. */
const CAMPOS = ['nombre', 'telefono', 'sucursal', 'direccion', 'minimo'] as const
type Campo = (typeof CAMPOS)[number]
export type ErroresCheckout = Readonly<Partial<Record<Campo, string>>>

interface Formulario {
  readonly invitado: boolean
  readonly nombre: string
  readonly telefono: string
  readonly tipo: 'pickup' | 'delivery'
  readonly faltaElegirSucursal: boolean
  readonly direccion: string
  readonly cobertura: Cobertura
  /** Whether any branch lets people pick their order up: nobody is sent there otherwise. */
  readonly seRecoge: boolean
  readonly subtotal: number
  /** The least order that the branch brings; 0 for any. */
  readonly minimo: number
  /**
   * Without it amounts are written as a plain "$" and the number.
   */
  readonly formatear?: (monto: number) => string
}

/** What is missing before the order can be sent. The backend checks the same in `preparar_pedido_web`. */
export function validarCheckout(formulario: Formulario): ErroresCheckout {
  const { invitado, nombre, telefono, tipo, faltaElegirSucursal, subtotal, minimo } = formulario
  const { formatear = (monto) => `$${monto}` } = formulario
  // The address and its coverage count only for a delivery; somebody who picks up is never stopped
  // by them.
  const direccion = tipo === 'delivery' ? errorDeDireccion(formulario) : null
  // Spreading false adds no key, so only fields that fail appear. For a minimum of 200, a subtotal
  // of 150 reports 50 missing, while exactly 200 passes.
  return {
    ...(invitado && nombre.trim().length < 2 && { nombre: 'Escribe tu nombre para el pedido.' }),
    ...(invitado &&
      !esTelefono(telefonoDiezDigitos(telefono)) && {
        telefono: `Escribe tu WhatsApp a ${largoTelefono()} dígitos.${siEsDeFuera(telefono)}`,
      }),
    ...(tipo === 'pickup' &&
      faltaElegirSucursal && { sucursal: 'Elige en qué sucursal pasas por tu pedido.' }),
    ...(direccion && { direccion }),
    ...(tipo === 'delivery' &&
      subtotal < minimo && {
        minimo: `El pedido mínimo a domicilio es ${formatear(minimo)}; faltan ${formatear(redondearCentavos(minimo - subtotal))}.`,
      }),
  }
}

/**
 * Without any zones no address would help, so that is told even before asking for one. An empty
 * address comes next, as its coverage says nothing useful yet.
 */
function errorDeDireccion({ direccion, cobertura, seRecoge }: Formulario): string | null {
  if (cobertura === 'sin_zonas') {
    return `Por ahora no tenemos entrega a domicilio en línea.${seRecoge ? ' Elige recoger en sucursal.' : ''}`
  }
  if (!direccion.trim()) return 'Escribe tu dirección de entrega.'
  // There is no default on purpose of the types: a new kind of coverage has to get its case here,
  // or the function could end without a value.
  switch (cobertura) {
    case 'fuera':
      return `Tu dirección está fuera de nuestra zona de reparto. Elige ${seRecoge ? 'recoger en sucursal o ' : ''}una dirección dentro del área.`
    case 'sin_ubicar':
      return `No pudimos ubicar tu dirección. Revísala${seRecoge ? ' o elige recoger en sucursal' : ''}.`
    case 'dentro':
    case 'no_aplica':
      return null
  }
}

/**
 * The first field of the given order wins: with errors in "minimo" and "nombre", the name is told
 * first. Fields left out of the order are not looked at.
 */
export function primerError(errores: ErroresCheckout, orden: readonly Campo[] = CAMPOS): string | null {
  for (const campo of orden) if (errores[campo]) return errores[campo]
  return null
}
