import { esElMismo } from '@/admin/marca/loDeAntes.ts'
import { type FormularioSucursal, llenarFormulario } from '@/admin/sucursales/FormularioSucursal.ts'
import type { SucursalGuardada } from '@/admin/sucursales/SucursalGuardada.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { empresaActual } from '@/core/empresa/empresaActual.ts'
import { ubicarDireccion } from '@/ordering/entrega/ubicarDireccion.ts'
import { avisar } from '@/ui/avisos.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

const DATOS = ['address', 'phone', 'whatsapp'] as const
const PARTES = ['p_calle', 'p_colonia', 'p_cp', 'p_referencia'] as const

const limpia = (direccion: string | null | undefined) => direccion?.trim() ?? ''

/**
 * A branch with a new address whose place on the map is still the old one sends its guests there, and measures its deliveries
 * from it. Gives the form as it is to be saved; null when its owner wants to put the place himself.
 */
export async function preguntarPorElMapa(
  sucursal: SucursalGuardada,
  forma: FormularioSucursal,
  alBuscar: (buscando: boolean) => void,
): Promise<FormularioSucursal | null> {
  const direccion = limpia(forma.address)
  const igualEnElMapa = forma.lat === String(sucursal.lat) && forma.lng === String(sucursal.lng)
  if (!direccion || direccion === limpia(sucursal.address) || !igualEnElMapa) return forma
  alBuscar(true)
  const ciudad = limpia(empresaActual()?.contact.city)
  const buscada = direccion.toLowerCase().includes(ciudad.toLowerCase())
    ? direccion
    : `${direccion}, ${ciudad}`
  const lugar = await ubicarDireccion(buscada).catch(() => null)
  alBuscar(false)
  const reparto = sucursal.delivery_zone ? ' Revisa después su zona de reparto.' : ''
  // A street's number on the map is easily farther from the door than that: nobody could clock in the next morning.
  const entrada = forma.checar_cerca
    ? ' De ese lugar también se mide si tu personal está cerca al registrar su entrada: confírmalo con «Usar mi ubicación» cuando estés ahí.'
    : ''
  if (lugar) {
    const mover = await confirmar({
      titulo: '¿Mover también su lugar en el mapa?',
      texto: `«Cómo llegar» lleva a tus clientes a donde estaba la sucursal.${reparto}${entrada}`,
      accion: 'Mover',
      regreso: 'Sigue en su lugar',
    })
    return mover ? { ...forma, lat: lugar.lat.toFixed(6), lng: lugar.lng.toFixed(6) } : forma
  }
  const seguir = await confirmar({
    titulo: '¿Sigue en el mismo lugar?',
    texto: `No encontramos la dirección nueva en el mapa. Si la sucursal se mudó, cambia también su ubicación: «Cómo llegar» lleva a tus clientes a la de antes.${reparto}${entrada}`,
    accion: 'Sigue ahí',
    regreso: 'Cambiarla',
  })
  return seguir ? forma : null
}

/**
 * The parts of an address that only the branch's page has, and search engines read: written for the old door, they would go on
 * leading there. Gives the form as it is to be saved.
 */
export async function preguntarPorSuPagina(
  sucursal: SucursalGuardada,
  forma: FormularioSucursal,
): Promise<FormularioSucursal> {
  const direccion = limpia(forma.address)
  const antes = llenarFormulario(sucursal, '')
  const escritas = PARTES.filter((parte) => limpia(forma[parte]) && forma[parte] === antes[parte])
  const viejas = escritas.filter(
    (parte) => !direccion.toLowerCase().includes(limpia(forma[parte]).toLowerCase()),
  )
  if (!forma.publicar || !direccion || direccion === limpia(sucursal.address) || viejas.length === 0)
    return forma
  const quitar = await confirmar({
    titulo: '¿Quitar de su página lo que decía de la dirección?',
    texto: `Google y tus clientes siguen leyendo: ${viejas.map((parte) => limpia(forma[parte])).join(', ')}.`,
    accion: 'Quitarlo',
    regreso: 'Sigue igual',
  })
  return quitar ? { ...forma, ...Object.fromEntries(viejas.map((parte) => [parte, ''])) } : forma
}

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

/** Whether the restaurant's own address or number is that of a branch which has closed: its guests would find nobody there. */
export async function preguntarPorLaQueCerro(
  sucursal: SucursalGuardada,
  abiertas: readonly Pick<SucursalGuardada, 'address' | 'phone' | 'whatsapp'>[],
): Promise<boolean> {
  const contacto = empresaActual()?.contact
  const suyos = DATOS.filter(
    (dato) =>
      esElMismo(sucursal[dato], contacto?.[dato]) &&
      !abiertas.some((otra) => esElMismo(otra[dato], sucursal[dato])),
  )
  if (abiertas.length === 0 || suyos.length === 0) return false
  return confirmar({
    titulo: `Tu sitio todavía manda a ${sucursal.name}`,
    texto: `En los datos del restaurante sigue: ${[...new Set(suyos.map((dato) => limpia(contacto?.[dato])))].join(' · ')}.`,
    accion: 'Ir a Marca',
    regreso: 'Después',
  })
}
