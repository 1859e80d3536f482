import { Users } from 'lucide-react'
import { useState } from 'react'
import { useLibro } from '@/finance/libros/useLibro.ts'
import { DialogoNomina } from '@/finance/recurrentes/DialogoNomina.tsx'
import { ListaRecurrente, SinDato } from '@/finance/recurrentes/ListaRecurrente.tsx'
import { leerNominas, type Nomina } from '@/finance/recurrentes/leerRecurrentes.ts'
import { diasDeDescanso, frecuenciasNomina, totalMensual } from '@/finance/recurrentes/recurrentes.ts'
import { useTerminar } from '@/finance/recurrentes/useTerminar.ts'
import { etiquetaDeCategoria } from '@/finance/registros/etiquetaDeCategoria.ts'

/** Whom the branch pays, how much and how often. */
export default function ListaNominas() {
  const { datos: nominas, falla } = useLibro({ clave: ['nominas'], leer: leerNominas })
  const terminar = useTerminar('Nómina terminada')
  const [editada, setEditada] = useState<Nomina | 'nueva' | null>(null)
  const lineas = nominas?.map(({ id, nombre, salary, payment_frequency, rest_day, is_active }) => ({
    ...{ id, nombre, monto: salary, frecuencia: payment_frequency, activo: is_active },
    datos: [rest_day ? etiquetaDeCategoria(diasDeDescanso, rest_day) : <SinDato key="ninguno">-</SinDato>],
  }))

  return (
    <ListaRecurrente
      titulo="Nóminas de Colaboradores"
      total={totalMensual(lineas ?? [])}
      icono={Users}
      agregar="Agregar Nómina"
      vacia="No hay nóminas registradas"
      columnas={['Colaborador', 'Salario', 'Día de Descanso']}
      lineas={lineas?.map((linea) => ({
        ...linea,
        frecuencia: etiquetaDeCategoria(frecuenciasNomina, linea.frecuencia),
      }))}
      falla={falla}
      onAgregar={() => setEditada('nueva')}
      onEditar={(id) => setEditada(nominas?.find((una) => una.id === id) ?? null)}
      onTerminar={({ nombre, ...linea }) => terminar({ nombre: `la nómina de ${nombre}`, ...linea })}
    >
      {editada && (
        <DialogoNomina
          nomina={editada === 'nueva' ? null : editada}
          conNomina={nominas?.map(({ user_id }) => user_id) ?? []}
          onCerrar={() => setEditada(null)}
        />
      )}
    </ListaRecurrente>
  )
}
