import { useRef, useState } from 'react'
import { CampoComprobante } from '@/core/archivos/CampoComprobante.tsx'
import { extensionDe } from '@/core/archivos/extensionDe.ts'
import { subirArchivo } from '@/core/archivos/subirArchivo.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { rutaArchivoEmpresa } from '@/core/empresa/rutaArchivoEmpresa.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { CUBO_DE_GASTOS, categoriasGasto } from '@/inventory/gastos/Gasto.ts'
import { registrarGasto } from '@/inventory/gastos/registrarGasto.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { esImporte, leerImporte } from '@/ui/importe.ts'
import { Selector } from '@/ui/Selector.tsx'

interface DialogoGastoProps {
  readonly branchId: string
  readonly onGuardado: () => void
  readonly onCerrar: () => void
}

/** Something that the branch has paid today. */
export function DialogoGasto({ branchId, onGuardado, onCerrar }: DialogoGastoProps) {
  const [{ id, fecha }] = useState(() => ({
    id: nuevoUuid(),
    fecha: new Intl.DateTimeFormat('sv-SE').format(new Date()),
  }))
  const [nombre, setNombre] = useState('')
  const [monto, setMonto] = useState('')
  const [categoria, setCategoria] = useState<string>()
  const [foto, setFoto] = useState<File | null>(null)
  const [notas, setNotas] = useState('')
  const [guardando, setGuardando] = useState(false)
  // The photo that was stored already: saved again after a failure, the expense does not upload it a second time.
  const subido = useRef<{ readonly foto: File; readonly ruta: string } | null>(null)

  async function guardarGastoEncargado(): Promise<void> {
    if (!nombre || !esImporte(monto)) return avisar.error('El nombre y monto son requeridos')
    setGuardando(true)
    try {
      if (foto && subido.current?.foto !== foto) {
        subido.current = { foto, ruta: await subirComprobante(foto) }
      }
      await registrarGasto({
        id,
        branch_id: branchId,
        name: nombre,
        amount: leerImporte(monto),
        expense_date: fecha,
        category: categoria ?? null,
        evidence_url: foto && (subido.current?.ruta ?? null),
        notes: notas || null,
      })
      avisar.exito('Gasto registrado')
      onCerrar()
      onGuardado()
    } catch (causa) {
      avisar.error(`Error: ${mensajeDeError(causa)}`)
      setGuardando(false)
      // The list is read again: the expense may have been stored although no answer came.
      onGuardado()
    }
  }

  return (
    <DialogoFormulario
      titulo="Registrar Nuevo Gasto"
      accion={guardando ? 'Subiendo...' : 'Guardar'}
      ocupado={guardando}
      onEnviar={guardarGastoEncargado}
      onCerrar={onCerrar}
      className="grid-cols-2"
    >
      <Campo etiqueta="Nombre del Gasto" className="col-span-2">
        <Entrada
          autoFocus
          placeholder="Ej: Compra de insumos"
          value={nombre}
          onChange={(evento) => setNombre(evento.target.value)}
        />
      </Campo>
      <Campo etiqueta="Monto">
        <EntradaDinero valor={monto} onCambio={setMonto} />
      </Campo>
      <Campo etiqueta="Fecha">
        <Entrada type="date" disabled value={fecha} />
      </Campo>
      <Campo etiqueta="Categoría" className="col-span-2">
        <Selector
          valor={categoria}
          onCambio={setCategoria}
          opciones={categoriasGasto}
          placeholder="Seleccionar categoría"
        />
      </Campo>
      <CampoComprobante valor={foto} onCambio={setFoto} className="col-span-2" />
      <Campo etiqueta="Notas" className="col-span-2">
        <Entrada
          placeholder="Notas adicionales..."
          value={notas}
          onChange={(evento) => setNotas(evento.target.value)}
        />
      </Campo>
    </DialogoFormulario>
  )
}

/** Gives the path under which the photo lies. */
async function subirComprobante(foto: File): Promise<string> {
  const ruta = rutaArchivoEmpresa('gastos', `${Date.now()}.${extensionDe(foto.name)}`)
  await subirArchivo(CUBO_DE_GASTOS, ruta, foto)
  return ruta
}
