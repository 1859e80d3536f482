/*
 * Lists a customer's addresses and lets them be added, deleted or made the main one. The list is
 * copied from the customer into local state, and each successful write is repeated there, so the
 * section stays current without a new read. After that onCambio tells the parent that its own data
 * is out of date. A single busy id locks the buttons of the rows while a write runs.
 */
import { Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { borrarFila, fijarEnFila } from '@/core/backend/filas.ts'
import { soloCalles } from '@/core/texto/soloCalles.ts'
import type { Cliente } from '@/ordering/clientes/Cliente.ts'
import { DialogoDireccion } from '@/ordering/clientes/DialogoDireccion.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

interface DireccionesClienteProps {
  readonly cliente: Cliente
  readonly onCambio: () => void
}

export function DireccionesCliente({ cliente, onCambio }: DireccionesClienteProps) {
  // The customer's addresses are only the starting value: a later change of the prop does not
  // reach this list, so each handler must update it after its write.
  const [direcciones, setDirecciones] = useState(cliente.addresses)
  const [agregando, setAgregando] = useState(false)
  // Holds the id of the address being written. The buttons only ask whether it is null, so one
  // running write disables those of all rows.
  const [ocupada, setOcupada] = useState<string | null>(null)

  async function hacerPrincipal(id: string): Promise<void> {
    setOcupada(id)
    // The backend takes the mark from the other ones.
    const error = await fijarEnFila('customer_addresses', id, { is_default: true })
    // Released before the error is looked at, so the rows can be used again after a failure too.
    setOcupada(null)
    if (error) {
      return avisar.error('Error', { descripcion: 'No se pudo actualizar la dirección principal' })
    }
    avisar.exito('Dirección principal actualizada')
    // Repeats locally what the backend did to the marks: with A as main and B chosen, A becomes
    // false and B true.
    setDirecciones((todas) => todas.map((una) => ({ ...una, is_default: una.id === id })))
    onCambio()
  }

  async function eliminar(id: string): Promise<void> {
    setOcupada(id)
    const error = await borrarFila('customer_addresses', id)
    setOcupada(null)
    if (error) return avisar.error('Error', { descripcion: 'No se pudo eliminar la dirección' })
    avisar.exito('Dirección eliminada')
    // The updater works on the newest list, not the one from when the request began, so an address
    // added meanwhile is kept.
    setDirecciones((todas) => todas.filter((una) => una.id !== id))
    onCambio()
  }

  return (
    <section className="grid gap-2">
      <div className="flex items-center justify-between gap-2">
        <h3 className="font-medium">Direcciones ({direcciones.length})</h3>
        <Button variant="ghost" onClick={() => setAgregando(true)}>
          <Plus aria-hidden />
          Agregar
        </Button>
      </div>
      {direcciones.length === 0 && (
        <p className="py-3 text-center text-sm text-muted-foreground">No hay direcciones registradas</p>
      )}
      <ul className="grid gap-2">
        {direcciones.map(({ id, address, cross_streets, notes, is_default }) => (
          <li key={id} className="flex items-start gap-1 rounded-lg border py-2 pr-1 pl-3 text-sm">
            <div className="grid min-w-0 flex-1 gap-1 py-1">
              <p className="font-medium break-words">
                {address} {is_default && <Insignia tono="marca">Principal</Insignia>}
              </p>
              {cross_streets && <p className="text-muted-foreground">Entre: {soloCalles(cross_streets)}</p>}
              {notes && <p className="text-muted-foreground italic">{notes}</p>}
              {!is_default && (
                <Button
                  variant="link"
                  disabled={ocupada !== null}
                  onClick={() => void hacerPrincipal(id)}
                  className="min-h-9 justify-self-start px-0 pointer-coarse:min-h-11"
                >
                  Hacer principal
                </Button>
              )}
            </div>
            <BotonIcono
              icono={Trash2}
              etiqueta={`Eliminar ${address}`}
              disabled={ocupada !== null}
              onClick={() => void eliminar(id)}
            />
          </li>
        ))}
      </ul>
      {agregando && (
        <DialogoDireccion
          cliente={cliente.id}
          primera={direcciones.length === 0}
          onAgregada={(nueva) => {
            // Going from an empty list to one address also turns primera false for the next
            // address, as it is derived from the length of this list.
            setDirecciones((todas) => [...todas, nueva])
            onCambio()
          }}
          onCerrar={() => setAgregando(false)}
        />
      )}
    </section>
  )
}
