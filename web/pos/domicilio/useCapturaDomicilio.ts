import { useState } from 'react'
import type { Cliente } from '@/core/clientes/altaDeClientes.ts'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { esTelefono, siEsDeFuera, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import {
  type ClienteDomicilio,
  type DomicilioEscrito,
  NADA_ESCRITO,
} from '@/pos/domicilio/ClienteDomicilio.ts'
import {
  buscarCliente,
  type Direccion,
  domicilioGuardado,
  guardarDireccion,
  leerDirecciones,
  registrarCliente,
} from '@/pos/domicilio/clientesGuardados.ts'
import { avisar } from '@/ui/avisos.tsx'
import { useTarea } from '@/ui/useTarea.ts'

type PasoDomicilio =
  | { readonly tipo: 'phone_search' | 'new_customer' }
  | {
      readonly tipo: 'select_address' | 'new_address'
      readonly cliente: Cliente
      readonly direcciones: readonly Direccion[]
    }

/** The way from a phone number to a customer with an address, step by step. */
export function useCapturaDomicilio(onConfirm: (cliente: ClienteDomicilio) => void) {
  const [paso, irA] = useState<PasoDomicilio>({ tipo: 'phone_search' })
  // One set of texts for all steps: when the network goes, what was typed goes along to the form without it.
  const [escrito, setEscrito] = useState(NADA_ESCRITO)
  const escribir = (cambios: Partial<DomicilioEscrito>) => setEscrito((actual) => ({ ...actual, ...cambios }))

  /** Runs one step; if it fails, the person stays where they are, with what they typed. */
  const [ocupado, intentar] = useTarea(async (accion: () => Promise<void>, fallo: string): Promise<void> => {
    if (ocupado) return
    try {
      await accion()
    } catch (causa) {
      console.error(fallo, causa)
      avisar.error('Error', { descripcion: fallo })
    }
  })

  async function buscar(): Promise<void> {
    if (!esTelefono(telefonoDiezDigitos(escrito.telefono))) {
      const descripcion = `Ingrese un número de teléfono de ${largoTelefono()} dígitos.${siEsDeFuera(escrito.telefono)}`
      return avisar.error('Teléfono inválido', { descripcion })
    }
    await intentar(async () => {
      const cliente = await buscarCliente(escrito.telefono)
      if (!cliente) return irA({ tipo: 'new_customer' })
      escribir({ nombre: cliente.name })
      // Whoever is found without their addresses can still say where to.
      const direcciones = await leerDirecciones(cliente.id).catch(() => [])
      irA({ tipo: 'select_address', cliente, direcciones })
    }, 'No se pudo buscar el cliente')
  }

  async function registrar(): Promise<void> {
    if (!escrito.nombre.trim()) {
      return avisar.error('Nombre requerido', { descripcion: 'Ingrese el nombre del cliente' })
    }
    await intentar(async () => {
      const cliente = await registrarCliente(escrito)
      irA({ tipo: 'new_address', cliente, direcciones: [] })
      avisar.exito('Cliente registrado', { descripcion: `${cliente.name} ha sido registrado exitosamente` })
    }, 'No se pudo crear el cliente')
  }

  async function agregarDireccion(): Promise<void> {
    if (paso.tipo !== 'new_address') return
    if (!escrito.direccion.trim()) {
      return avisar.error('Dirección requerida', { descripcion: 'Ingrese la dirección de entrega' })
    }
    const { cliente } = paso
    await intentar(async () => {
      const direccion = await guardarDireccion(cliente.id, escrito)
      onConfirm(domicilioGuardado(cliente, direccion))
    }, 'No se pudo guardar la dirección')
  }

  return { paso, irA, escrito, escribir, ocupado, buscar, registrar, agregarDireccion }
}
