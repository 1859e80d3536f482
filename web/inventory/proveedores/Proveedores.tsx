/*
 * Lists the suppliers and offers to create, edit and delete them. The list belongs to the parent:
 * after a change onCambio is called, and the new state shows once the parent passes other
 * proveedores. Creating and editing share one dialog, and the abierto state decides whether it is
 * shown and for whom.
 */
import { type LucideIcon, Mail, MapPin, Pencil, Phone, Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { borrarFila } from '@/core/backend/filas.ts'
import { DialogoProveedor } from '@/inventory/proveedores/DialogoProveedor.tsx'
import type { Proveedor } from '@/inventory/proveedores/Proveedor.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'

interface ProveedoresProps {
  /**
   * Undefined means not loaded yet and shows the skeleton. An empty list shows neither skeleton
   * nor list, just the button for a new supplier.
   */
  readonly proveedores: readonly Proveedor[] | undefined
  readonly onCambio: () => void
}

/** Whom the restaurant buys from. */
export function Proveedores({ proveedores, onCambio }: ProveedoresProps) {
  // Null keeps the dialog closed, 'nuevo' opens it empty, and a supplier opens it for editing. A
  // separate word is needed for the new one because null already means closed.
  const [abierto, setAbierto] = useState<Proveedor | 'nuevo' | null>(null)

  // Asks first and deletes after a yes. The supplier stays on screen until the parent has renewed
  // the list, as nothing is removed locally.
  async function eliminar({ id, name }: Proveedor): Promise<void> {
    const seguro = await confirmar({
      titulo: '¿Estás seguro de eliminar este proveedor?',
      texto: name,
      accion: 'Eliminar',
      destructiva: true,
    })
    if (!seguro) return
    // A truthy result is the error, so this branch is the failure. It returns before onCambio, and
    // the list is left as it is.
    if (await borrarFila('suppliers', id)) {
      return avisar.error('Error al eliminar proveedor. Puede tener ingredientes asociados.')
    }
    avisar.exito('Proveedor eliminado')
    onCambio()
  }

  // The dialog is mounted just while abierto is set. Closing it discards its state, so the next
  // opening starts with the fields of the chosen supplier and a fresh id for a new one.
  return (
    <>
      <div className="mb-4 flex justify-end">
        <Button onClick={() => setAbierto('nuevo')} className="max-sm:w-full">
          <Plus aria-hidden />
          Nuevo Proveedor
        </Button>
      </div>
      {!proveedores && <EsqueletoLista filas={3} />}
      {proveedores && proveedores.length > 0 && (
        <ul className="divide-y rounded-xl border bg-card">
          {proveedores.map((proveedor) => (
            <li key={proveedor.id} className="flex items-center gap-1 py-2 pr-2 pl-4">
              <div className="min-w-0 flex-1 py-1">
                <p className="font-medium">{proveedor.name}</p>
                {proveedor.contact_name && <p className="text-sm">{proveedor.contact_name}</p>}
                <div className="flex flex-wrap gap-x-4 gap-y-0.5 text-sm text-muted-foreground">
                  <Dato icono={Phone} texto={proveedor.contact_phone} />
                  <Dato icono={Mail} texto={proveedor.email} />
                  <Dato icono={MapPin} texto={proveedor.address} />
                </div>
              </div>
              <BotonIcono
                icono={Pencil}
                title="Editar"
                etiqueta={`Editar ${proveedor.name}`}
                onClick={() => setAbierto(proveedor)}
              />
              <BotonIcono
                icono={Trash2}
                title="Eliminar"
                etiqueta={`Eliminar ${proveedor.name}`}
                onClick={() => void eliminar(proveedor)}
              />
            </li>
          ))}
        </ul>
      )}
      {abierto && (
        <DialogoProveedor
          proveedor={abierto === 'nuevo' ? null : abierto}
          onGuardado={onCambio}
          onCerrar={() => setAbierto(null)}
        />
      )}
    </>
  )
}

/**
 * Gives nothing for null or an empty text, so a missing phone, email or address leaves no lone
 * icon behind. The prop is renamed with a capital because JSX would take a lowercase name for an
 * HTML tag.
 */
function Dato({ icono: Icono, texto }: { readonly icono: LucideIcon; readonly texto: string | null }) {
  if (!texto) return null
  return (
    <span className="flex min-w-0 items-center gap-1.5">
      <Icono aria-hidden className="size-3.5 shrink-0" />
      <span className="min-w-0 break-words">{texto}</span>
    </span>
  )
}
