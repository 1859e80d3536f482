import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useAltaUnica } from '@/core/backend/useAltaUnica.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { nombreEmpresa } from '@/core/empresa/empresaActual.ts'
import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { ultimosMeses } from '@/core/fechas/meses.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { AltaDeRegistro } from '@/finance/inversion/AltaDeRegistro.tsx'
import { CierreDeMes } from '@/finance/inversion/CierreDeMes.tsx'
import { ListaDeRegistros } from '@/finance/inversion/ListaDeRegistros.tsx'
import { type Inversion, leerInversion } from '@/finance/inversion/leerInversion.ts'
import { confirmarFechaAntigua } from '@/finance/libros/confirmarFechaAntigua.ts'
import { fechaCorta } from '@/finance/libros/fechasDeLibros.ts'
import { SinSucursal } from '@/finance/libros/SinSucursal.tsx'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import { useLibro } from '@/finance/libros/useLibro.ts'
import { Cargando } from '@/ui/Cargando.tsx'
import { Seccion } from '@/ui/Seccion.tsx'

const EMPRESA = 'empresa'

/** The records behind the investors' panel. The administrator keeps them, a co-administrator reads. */
export default function AdminInversion() {
  const { currentBranchId } = useBranch()
  const hoy = fechaHoyEnZona()
  const [, , antepasado] = ultimosMeses(3, fechaDeTexto(hoy))
  const { datos, falla } = useLibro({
    clave: ['inversion', antepasado],
    leer: (sucursal) => leerInversion(sucursal, `${antepasado}-01`),
  })

  if (!currentBranchId) return <SinSucursal />
  return (
    <>
      <AvisoDeLectura falla={falla} />
      {datos ? <Tarjetas sucursal={currentBranchId} hoy={hoy} {...datos} /> : !falla && <Cargando />}
    </>
  )
}

interface TarjetasProps extends Inversion {
  readonly sucursal: string
  readonly hoy: string
}

function Tarjetas({
  sucursal,
  hoy,
  inversionistas,
  participaciones,
  aportaciones,
  repartos,
  costos,
  cierres,
}: TarjetasProps) {
  const esAdmin = useAuth().role === 'admin'
  const [, , antepasado] = ultimosMeses(3, fechaDeTexto(hoy))
  const agregar = useAltaUnica()
  const { escribir } = useEscritura()

  const empresa = nombreEmpresa('La empresa')
  const nombreDe = (user_id: string | null) =>
    user_id === null
      ? empresa
      : (inversionistas.find((uno) => uno.user_id === user_id)?.nombre ?? 'Sin nombre')
  const opcion = (user_id: string) => ({ valor: user_id, etiqueta: nombreDe(user_id) })
  const deInversionistas = inversionistas.map(({ user_id }) => opcion(user_id))
  const socios = [...new Set(participaciones.map(({ user_id }) => user_id))]
  const branch_id = sucursal

  return (
    <div className="grid grid-cols-1 items-start gap-4 lg:grid-cols-2">
      <Seccion
        conMarco
        titulo="Socios de la sucursal"
        descripcion={`Usuarios con rol "Inversionista" (se crean en Colaboradores). Suman ${sumar(participaciones.map(({ porcentaje }) => porcentaje))} %.`}
      >
        <ListaDeRegistros
          tabla="inversion_participaciones"
          vacia="Sin socios registrados."
          filas={participaciones.map(({ id, user_id, porcentaje, desde }) => ({
            id,
            texto: `${nombreDe(user_id)} · ${porcentaje} % · desde ${fechaCorta(desde)}`,
          }))}
        />
        {esAdmin && (
          <AltaDeRegistro
            personas={{ nombre: 'Inversionista', opciones: deInversionistas }}
            cantidad="%"
            onAgregar={({ persona: user_id, cantidad: porcentaje, fecha: desde }) => {
              const socio = { branch_id, user_id, porcentaje, desde }
              return escribir(() => agregar('inversion_participaciones', socio, socio), 'Socio agregado')
            }}
          />
        )}
      </Seccion>

      <Seccion
        conMarco
        titulo="Inversión (aportaciones)"
        descripcion={`Obra, equipo, depósito, capital de trabajo. Total: ${formatearMoneda(sumar(aportaciones.map(({ monto }) => monto)))}`}
      >
        <ListaDeRegistros
          tabla="inversion_aportaciones"
          vacia="Sin aportaciones registradas."
          filas={aportaciones.map(({ id, fecha, user_id, concepto, monto }) => ({
            id,
            texto: `${fechaCorta(fecha)} · ${nombreDe(user_id)} · ${concepto}`,
            monto,
          }))}
        />
        {esAdmin && (
          <AltaDeRegistro
            personas={{
              nombre: 'Quién aporta',
              opciones: [{ valor: EMPRESA, etiqueta: empresa }, ...deInversionistas],
              inicial: EMPRESA,
            }}
            cantidad="Monto"
            nota="Concepto"
            onAgregar={({ persona, fecha, cantidad: monto, nota: concepto }) => {
              const user_id = persona === EMPRESA ? null : persona
              const aportacion = { branch_id, user_id, fecha, monto, concepto }
              return escribir(
                () => agregar('inversion_aportaciones', aportacion, aportacion),
                'Aportación registrada',
              )
            }}
          />
        )}
      </Seccion>

      <Seccion
        conMarco
        titulo="Repartos a socios"
        descripcion="Cada uno resta de la cuenta bancaria: no lo captures además como retiro de socio."
      >
        <ListaDeRegistros
          tabla="inversion_repartos"
          vacia="Sin repartos registrados."
          filas={repartos.map(({ id, fecha, user_id, notas, monto }) => ({
            id,
            texto: [fechaCorta(fecha), nombreDe(user_id), notas].filter(Boolean).join(' · '),
            monto,
          }))}
        />
        {esAdmin && (
          <AltaDeRegistro
            personas={{ nombre: 'Socio', opciones: socios.map(opcion) }}
            cantidad="Monto"
            nota="Notas"
            onAgregar={({ persona: user_id, fecha, cantidad: monto, nota }) => {
              const reparto = { branch_id, user_id, fecha, monto, notas: nota || null }
              return escribir(() => agregar('inversion_repartos', reparto, reparto), 'Reparto registrado')
            }}
          />
        )}
      </Seccion>

      <Seccion
        conMarco
        titulo="Costos centrales"
        descripcion="Bodega, oficina, supervisores. Se reparten entre todas las sucursales según su venta del mes."
      >
        <ListaDeRegistros
          tabla="costos_centrales"
          vacia="Sin costos centrales en los últimos 3 meses."
          filas={costos.map(({ id, fecha, concepto, monto }) => ({
            id,
            texto: `${fechaCorta(fecha)} · ${concepto}`,
            monto,
          }))}
        />
        {esAdmin && (
          <AltaDeRegistro
            cantidad="Monto"
            nota="Concepto"
            onAgregar={async ({ fecha, cantidad: monto, nota: concepto }) => {
              const costo = { fecha, concepto, monto }
              if (!(await confirmarFechaAntigua(fecha, `${antepasado}-01`))) return false
              return escribir(() => agregar('costos_centrales', costo, costo), 'Costo central registrado')
            }}
          />
        )}
      </Seccion>

      <CierreDeMes sucursal={sucursal} hoy={hoy} {...cierres} />
    </div>
  )
}

const sumar = (montos: readonly number[]) =>
  redondearCentavos(montos.reduce((suma, monto) => suma + monto, 0))
