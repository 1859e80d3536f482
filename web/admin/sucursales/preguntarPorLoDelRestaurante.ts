import type { FormularioSucursal } from '@/admin/sucursales/FormularioSucursal.ts'
import type { SucursalGuardada } from '@/admin/sucursales/SucursalGuardada.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { esTelefono, soloDigitos, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import { avisar } from '@/ui/avisos.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

const DATOS = ['address', 'phone', 'whatsapp'] as const

type Dato = string | null | undefined

const limpia = (dato: Dato) => dato?.trim() ?? ''

/** A number in the digits that it has here, however it was written. */
function enCorto(dato: Dato): string {
  const texto = limpia(dato).toLowerCase()
  const numero = telefonoDiezDigitos(texto)
  return !/\p{L}/u.test(texto) && esTelefono(numero) ? soloDigitos(numero) : texto
}

/** Whether both are the same number or address; nothing is the same as nothing. */
const esElMismo = (uno: Dato, otro: Dato): boolean => enCorto(uno) !== '' && enCorto(uno) === enCorto(otro)

/**
 * Where the restaurant had the same address or number as its branch, every page of the site would go on telling the old one.
 */
export async function preguntarPorLoDelRestaurante(
  sucursal: SucursalGuardada,
  forma: FormularioSucursal,
  alCambiar: () => Promise<unknown>,
): Promise<void> {
  const contacto = empresaActual()?.contact
  const iguales = DATOS.filter(
    (dato) =>
      limpia(forma[dato]) &&
      !esElMismo(forma[dato], sucursal[dato]) &&
      esElMismo(sucursal[dato], contacto?.[dato]),
  )
  if (iguales.length === 0) return
  const tambien = await confirmar({
    titulo: '¿Cambiarlo también en los datos del restaurante?',
    texto: `Todas las páginas de tu sitio siguen dando lo de antes: ${[...new Set(iguales.map((dato) => limpia(contacto?.[dato])))].join(' · ')}.`,
    accion: 'Cambiarlo',
    regreso: 'Dejar lo de antes',
  })
  if (!tambien) return
  const { error } = await rpcSeguro('update_company_profile', {
    p_contact: Object.fromEntries(iguales.map((dato) => [dato, limpia(forma[dato])])),
  })
  if (error) {
    return avisar.error('No se pudieron cambiar los del restaurante', { descripcion: mensajeDeError(error) })
  }
  await alCambiar()
  avisar.exito('Datos del restaurante cambiados')
}
