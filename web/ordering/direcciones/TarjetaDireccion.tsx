/*
 * Shows one saved address with buttons to edit and delete it. Editing is left to the owner, while
 * deleting runs here: ask, send the request, let the owner refresh, then announce the result. Both
 * buttons are off from the confirmation until that has ended.
 */
import { Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { soloCalles } from '@/core/texto/soloCalles.ts'
import type { DireccionGuardada } from '@/site/cliente/Cliente.ts'
import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

interface TarjetaDireccionProps {
  readonly direccion: DireccionGuardada
  readonly onEditar: () => void
  /**
   * The notice of success waits for this promise, so it appears when the owner has finished
   * refreshing.
   */
  readonly onEliminada: () => Promise<void>
}

export function TarjetaDireccion({ direccion, onEditar, onEliminada }: TarjetaDireccionProps) {
  const { id, address, cross_streets, notes, is_default } = direccion
  const [ocupado, setOcupado] = useState(false)

  async function eliminar(): Promise<void> {
    const si = await confirmar({
      titulo: '¿Eliminar esta dirección?',
      texto: address,
      accion: 'Eliminar',
      destructiva: true,
    })
    // Nothing is locked before the answer, so a refusal leaves the card as it was.
    if (!si) return
    setOcupado(true)
    try {
      await llamarApiCliente('address', { method: 'DELETE', params: { id } })
      await onEliminada()
      avisar.exito('Dirección eliminada')
    } catch (causa) {
      avisar.error(mensajeDeError(causa, 'Error'))
    } finally {
      // Runs after success and failure alike; without it a failed deletion would leave both
      // buttons off and could not be tried again.
      setOcupado(false)
    }
  }

  return (
    <li className="sitio-tarjeta flex items-start gap-2 p-5 pr-3">
      <div className="grid min-w-0 grow justify-items-start gap-1 wrap-anywhere">
        <p className="text-lg font-medium">{address}</p>
        {is_default && <Insignia tono="marca">Predeterminada</Insignia>}
        {cross_streets && <p className="text-muted-foreground">Entre: {soloCalles(cross_streets)}</p>}
        {notes && <p className="text-muted-foreground">{notes}</p>}
      </div>
      <BotonIcono icono={Pencil} etiqueta={`Editar ${address}`} disabled={ocupado} onClick={onEditar} />
      <BotonIcono
        icono={Trash2}
        etiqueta={`Eliminar ${address}`}
        disabled={ocupado}
        onClick={() => void eliminar()}
      />
    </li>
  )
}
