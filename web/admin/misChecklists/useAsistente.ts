import { useState } from 'react'
import type { ChecklistAbierto } from '@/admin/misChecklists/abrirChecklist.ts'
import { type Avances, estaHecha, primeraPendiente, type Tarea } from '@/admin/misChecklists/avance.ts'
import { loQueFalta, nuevoBorrador } from '@/admin/misChecklists/Borrador.ts'
import { completarTarea } from '@/admin/misChecklists/completarTarea.ts'
import { finalizarChecklist } from '@/admin/misChecklists/finalizarChecklist.ts'
import { leerAvances } from '@/admin/misChecklists/leerAvances.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { avisar } from '@/ui/avisos.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface Opciones {
  readonly abierto: ChecklistAbierto
  readonly usuario: string
  readonly sucursal: string
  readonly onFinal: () => void
}

/** The way through the tasks of a checklist: which one is open, what is said about it, and what of it is stored. */
export function useAsistente({
  abierto: { checklist, tareas, ...inicial },
  usuario,
  sucursal,
  onFinal,
}: Opciones) {
  const [avances, setAvances] = useState(inicial.avances)
  const [lugar, setLugar] = useState(() => primeraPendiente(tareas, avances))
  // Fixed from the start: a task that is left and taken up again after a lost answer would be completed twice.
  const [ids] = useState(() => new Map(tareas.map(({ id }) => [id, nuevoUuid()])))
  const [borrador, setBorrador] = useState(() => borradorDe(lugar, avances))

  const tarea = tareas[lugar]
  const porGuardar = borrador.fotos.some(({ guardada }) => !guardada)
  const todas = tareas.length > 0 && tareas.every((una) => estaHecha(una, avances))

  function borradorDe(suLugar: number, hasta: Avances) {
    const id = tareas[suLugar]?.id ?? ''
    return nuevoBorrador(ids.get(id) ?? nuevoUuid(), hasta.get(id))
  }

  function ir(nuevo: number, hasta = avances): void {
    setLugar(nuevo)
    setBorrador(borradorDe(nuevo, hasta))
  }

  const [guardando, ocupar] = useTarea(async (trabajo: () => Promise<void>): Promise<void> => {
    try {
      await trabajo()
    } catch (causa) {
      console.error('Error completing task:', causa)
      avisar.error('Error inesperado')
    }
  })

  async function completar(actual: Tarea): Promise<void> {
    const { id, notas, problema, fotosPrevias } = borrador
    let fotos = fotosPrevias + borrador.fotos.filter(({ guardada }) => guardada).length
    const fallo = await completarTarea({
      asignacion: checklist.id,
      tarea: actual.id,
      usuario,
      sucursal,
      borrador,
      alGuardarFoto(guardada) {
        fotos++
        setBorrador((antes) => ({
          ...antes,
          fotos: antes.fotos.map((foto) => (foto.id === guardada ? { ...foto, guardada: true } : foto)),
        }))
      },
    })
    if (fallo === 'cerrado') {
      avisar.error('Este checklist ya no está pendiente')
      return onFinal()
    }
    if (fallo === 'tarea') return avisar.error('Error al guardar la tarea')
    const nuevos =
      fallo === 'hecha'
        ? await leerAvances(checklist.id, sucursal)
        : new Map(avances).set(actual.id, { id, notas, problema, fotos })
    setAvances(nuevos)
    if (fallo === 'hecha') {
      // What the other phone said holds. Photos that it still owes are added to it.
      const suyo = nuevos.get(actual.id)
      if (suyo) setBorrador((antes) => ({ ...antes, id: suyo.id, fotosPrevias: suyo.fotos }))
    }
    if (fallo === 'fotos' || !estaHecha(actual, nuevos)) return avisar.error('Error al subir las fotos')
    avisar.exito('Tarea completada')
    if (lugar < tareas.length - 1) return ir(lugar + 1, nuevos)
    if (tareas.every((una) => estaHecha(una, nuevos))) return finalizar()
    ir(primeraPendiente(tareas, nuevos), nuevos)
  }

  async function finalizar(): Promise<void> {
    const final = await finalizarChecklist(checklist)
    if (!final) {
      return avisar.error('No se pudo finalizar el checklist', {
        descripcion: 'Tus tareas ya están guardadas. Toca "Finalizar Checklist" otra vez.',
      })
    }
    if (final === 'rejected') avisar.error('Este checklist fue rechazado')
    else
      avisar.exito(
        final === 'completed' ? '¡Checklist completado!' : 'Enviado para aprobación del supervisor',
      )
    onFinal()
  }

  return {
    tarea,
    lugar,
    esUltima: lugar === tareas.length - 1,
    hechas: tareas.filter((una) => estaHecha(una, avances)).length,
    /** Some photos may have arrived and others not: the task stays open for those. */
    hecha: tarea !== undefined && estaHecha(tarea, avances) && !porGuardar,
    todas,
    borrador,
    setBorrador,
    porGuardar,
    guardando,
    ir,
    completar() {
      const falta = tarea && loQueFalta(tarea, borrador)
      if (falta) avisar.error(falta)
      else if (tarea) void ocupar(() => completar(tarea))
    },
    finalizar: () => void ocupar(finalizar),
  }
}
