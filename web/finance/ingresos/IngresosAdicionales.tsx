import { CirclePlus, HandCoins, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { borrarFila } from '@/core/backend/filas.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { esDelMes, SelectorMesGastos } from '@/finance/gastos/SelectorMesGastos.tsx'
import { DialogoIngreso } from '@/finance/ingresos/DialogoIngreso.tsx'
import { type Ingreso, leerIngresos, opcionesIngreso } from '@/finance/ingresos/Ingreso.ts'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import { useLibro, useLibrosCambiados } from '@/finance/libros/useLibro.ts'
import { CabeceraRegistros } from '@/finance/registros/CabeceraRegistros.tsx'
import { etiquetaDeCategoria } from '@/finance/registros/etiquetaDeCategoria.ts'
import { FilaRegistro, TitulosRegistro } from '@/finance/registros/FilaRegistro.tsx'
import { VerComprobante } from '@/finance/registros/VerComprobante.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Tabla } from '@/ui/Tabla.tsx'
import { usePorTramos } from '@/ui/usePorTramos.tsx'

/** What the branch receives beside its sales. */
export default function IngresosAdicionales() {
  const { currentBranchId } = useBranch()
  const { datos: ingresos, falla } = useLibro({ clave: ['ingresos'], leer: leerIngresos })
  const librosCambiados = useLibrosCambiados()
  const { borrar } = useEscritura()
  const [mes, setMes] = useState(() => fechaHoyEnZona().slice(0, 7))
  const [registrando, setRegistrando] = useState(false)
  const lista = (ingresos ?? []).filter(({ income_date }) => esDelMes(income_date, mes))
  const leidos = !currentBranchId || ingresos !== undefined
  const { visibles, verMas } = usePorTramos(lista)

  const eliminar = ({ id, name }: Ingreso) =>
    borrar(
      { titulo: '¿Eliminar este ingreso?', texto: name, accion: 'Eliminar' },
      () => borrarFila('additional_income', id),
      'Ingreso eliminado',
      'Error al eliminar: ',
    )

  return (
    <section className="@container grid grid-cols-1 gap-4">
      <CabeceraRegistros
        eleccion={<SelectorMesGastos valor={mes} onCambio={setMes} />}
        etiqueta="Total de ingresos"
        total={leidos ? lista.reduce((suma, { amount }) => redondearCentavos(suma + amount), 0) : null}
      >
        <Button disabled={!currentBranchId} onClick={() => setRegistrando(true)} className="max-sm:w-full">
          <CirclePlus aria-hidden />
          Nuevo Ingreso
        </Button>
      </CabeceraRegistros>
      <AvisoDeLectura falla={falla} />
      {!leidos ? (
        <EsqueletoLista />
      ) : lista.length === 0 ? (
        <EstadoVacio icono={HandCoins} titulo="No hay ingresos adicionales en este periodo" />
      ) : (
        <Tabla>
          <TitulosRegistro nombre="Concepto" comprobante="Comprobante" />
          <tbody>
            {visibles.map((ingreso) => (
              <FilaRegistro
                key={ingreso.id}
                fecha={ingreso.income_date}
                nombre={ingreso.name}
                monto={<span className="text-success">+{formatearMoneda(ingreso.amount, 'libros')}</span>}
                categoria={etiquetaDeCategoria(opcionesIngreso, ingreso.category)}
                comprobante={
                  <VerComprobante
                    referencia={ingreso.evidence_url}
                    nombre={ingreso.name}
                    titulo="Comprobante del Ingreso"
                  />
                }
                acciones={
                  <BotonIcono
                    icono={Trash2}
                    etiqueta={`Eliminar ${ingreso.name}`}
                    onClick={() => void eliminar(ingreso)}
                  />
                }
              />
            ))}
          </tbody>
        </Tabla>
      )}
      {verMas}
      {registrando && currentBranchId && (
        <DialogoIngreso
          branchId={currentBranchId}
          onGuardado={(fecha) => {
            if (mes !== 'todos') setMes(fecha.slice(0, 7))
            librosCambiados()
          }}
          onCerrar={() => setRegistrando(false)}
        />
      )}
    </section>
  )
}
