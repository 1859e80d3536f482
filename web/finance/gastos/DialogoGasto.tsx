/*
 * Shows the form that writes down a new expense or changes an existing one, including whether it
 * is still owed and to whom. The expense is turned into form texts once, the fields edit that
 * copy, and guardar checks it, uploads a new receipt and writes the row. After a successful write
 * the parent first learns the date and then closes the dialog; after a failure the form stays open
 * with what was typed. A new receipt is read in the background, once its expense is stored.
 */
import { useId, useState } from 'react'
import { esPdf, urlFirmadaEvidencia } from '@/core/archivos/evidenciaPrivada.ts'
import { cambiarFila, crearFila } from '@/core/backend/filas.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { EntradaFecha } from '@/core/fechas/EntradaFecha.tsx'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { categoriasGasto } from '@/finance/gastos/categoriasGasto.ts'
import { esOtroGasto } from '@/finance/gastos/esOtroGasto.ts'
import type { Gasto } from '@/finance/gastos/Gasto.ts'
import { leerReciboDeGasto } from '@/finance/gastos/leerReciboDeGasto.ts'
import { pagoDeGasto } from '@/finance/gastos/textosDeGasto.ts'
import { useLibrosCambiados } from '@/finance/libros/useLibro.ts'
import { CamposRegistro } from '@/finance/registros/CamposRegistro.tsx'
import { CUBO_DE_COMPROBANTES, useSubirComprobante } from '@/finance/registros/comprobantes.ts'
import { type FormaRegistro, registroVacio } from '@/finance/registros/FormaRegistro.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { escribirImporte, esImporte, leerImporte } from '@/ui/importe.ts'

/**
 * The texts being edited. aCredito is kept apart from acreedor, so unticking the box hides the
 * name without losing it, and ticking it again brings it back.
 */
interface FormaGasto extends FormaRegistro {
  readonly aCredito: boolean
  readonly acreedor: string
  /** When a debt was paid; empty while it is none, or owed. */
  readonly pagadoEn: string
  /** Where the receipt lies that is stored already. */
  readonly evidencia: string | null
}

/**
 * Nulls of the row become empty texts for the fields, and a creditor's name is what makes an
 * expense one on credit. foto starts as null even with a stored receipt, because it holds just a
 * newly chosen file.
 */
const formaDe = (gasto: Gasto | null): FormaGasto =>
  gasto
    ? {
        nombre: gasto.name,
        monto: escribirImporte(gasto.amount),
        fecha: gasto.expense_date,
        categoria: gasto.category ?? undefined,
        foto: null,
        notas: gasto.notes ?? '',
        aCredito: Boolean(gasto.por_pagar_a),
        acreedor: gasto.por_pagar_a ?? '',
        pagadoEn: gasto.pagado_en ?? '',
        evidencia: gasto.evidence_url,
      }
    : { ...registroVacio(), aCredito: false, acreedor: '', pagadoEn: '', evidencia: null }

interface DialogoGastoProps {
  readonly branchId: string
  /** Null for a new one. */
  readonly gasto: Gasto | null
  /** Whom the branch has owed before. */
  readonly acreedores: readonly string[]
  /**
   * Gets the date that was saved, which may lie in another month than the one the list shows.
   */
  readonly onGuardado: (fecha: string) => void
  readonly onCerrar: () => void
}

export function DialogoGasto({ branchId, gasto, acreedores, onGuardado, onCerrar }: DialogoGastoProps) {
  // Chosen once per opened dialog. A second try after an unanswered save therefore sends the same
  // id instead of describing another expense.
  const [id] = useState(() => gasto?.id ?? nuevoUuid())
  const [forma, setForma] = useState(() => formaDe(gasto))
  const subirComprobante = useSubirComprobante('gastos')
  const librosCambiados = useLibrosCambiados()
  const idAcreedores = useId()
  const { evidencia } = forma
  // Reads a signed address for the preview of the stored receipt. There is nothing to read without
  // a receipt, and a PDF is left out. The reference is part of the key, so each receipt has its
  // own entry.
  const { datos: guardado } = useLectura({
    clave: ['comprobante', evidencia],
    leer: () => urlFirmadaEvidencia(CUBO_DE_COMPROBANTES, evidencia),
    activa: evidencia !== null && !esPdf(evidencia),
  })

  async function guardar(): Promise<void> {
    const { nombre, monto, fecha, categoria, foto, notas, aCredito, pagadoEn } = forma
    // Trimmed before the check, so a name of mere spaces counts as missing, and the same creditor
    // is not stored in two spellings that differ by outer spaces.
    const acreedor = forma.acreedor.trim()
    if (!nombre || !esImporte(monto, { deLibros: true, conSigno: true }))
      return avisar.error('El nombre y monto son requeridos')
    if (aCredito && !acreedor) return avisar.error('Indica a quién se le debe')
    // Asked for new expenses alone, since an edited one is already in the books. A refusal ends
    // here without a message and leaves the form as it is.
    if (!gasto && !(await esOtroGasto({ sucursal: branchId, fecha, monto: leerImporte(monto), categoria }))) {
      return
    }
    try {
      // The upload is awaited while this object is built, so if it throws, the catch below reports
      // it and no row is written. Spreading false, undefined or an empty text adds no key: a debt
      // with an empty pagadoEn leaves pagado_en out of the write instead of clearing it, whereas
      // an expense not on credit sets it to null.
      const columnas = {
        name: nombre,
        amount: leerImporte(monto),
        expense_date: fecha,
        category: categoria ?? null,
        evidence_url: foto ? await subirComprobante(foto) : evidencia,
        notes: notas || null,
        por_pagar_a: aCredito ? acreedor : null,
        // Whoever saves it with its category has looked at it.
        ...(gasto?.needs_review && categoria && { needs_review: false }),
        // What is owed to nobody cannot have been paid back.
        ...(aCredito ? pagadoEn && { pagado_en: pagadoEn } : { pagado_en: null }),
      }
      // Both calls hand back an error instead of throwing it for a refused write, hence the check
      // below besides the catch. The branch is written at creation alone; an edit leaves it
      // untouched.
      const error = gasto
        ? await cambiarFila('expenses', gasto, columnas)
        : await crearFila('expenses', id, { ...columnas, branch_id: branchId })
      if (error) {
        // Without an answer it may be in the books: whoever closes the form and does not see it writes it down again.
        librosCambiados()
        return avisar.error(`Error al guardar: ${mensajeDeError(error)}`)
      }
      avisar.exito(gasto ? 'Gasto actualizado' : 'Gasto registrado')
      // Its lines appear in the list once they have been read.
      if (foto)
        void leerReciboDeGasto(id).then((leido) => leido && librosCambiados('gastos', 'deudas', 'partidas'))
      // Called before closing so that the parent can move its list to the month of this date while
      // the dialog is still there.
      onGuardado(fecha)
      onCerrar()
    } catch (causa) {
      avisar.error(`Error: ${mensajeDeError(causa)}`)
    }
  }

  return (
    <DialogoFormulario
      titulo={gasto ? 'Editar Gasto' : 'Registrar Nuevo Gasto'}
      accion="Guardar"
      haciendo="Subiendo..."
      onEnviar={guardar}
      onCerrar={onCerrar}
      className="grid-cols-2"
    >
      <CamposRegistro
        forma={forma}
        onForma={setForma}
        nombre="Nombre del Gasto"
        ejemplo="Ej: Compra de insumos"
        comprobante="Evidencia Fotográfica"
        categorias={categoriasGasto}
        guardado={guardado}
        onQuitarGuardado={() => setForma((actual) => ({ ...actual, evidencia: null }))}
      />
      <div className="col-span-2">
        <Casilla valor={forma.aCredito} onCambio={(aCredito) => setForma({ ...forma, aCredito })}>
          Queda pendiente de pago
        </Casilla>
        {forma.aCredito && (
          <>
            <Entrada
              aria-label="¿A quién se le debe?"
              placeholder="¿A quién se le debe?"
              autoComplete="off"
              list={idAcreedores}
              value={forma.acreedor}
              onChange={({ target }) => setForma({ ...forma, acreedor: target.value })}
            />
            <datalist id={idAcreedores}>
              {acreedores.map((acreedor) => (
                <option key={acreedor} value={acreedor} />
              ))}
            </datalist>
            {gasto && pagoDeGasto(gasto) === 'pagado' && (
              <>
                {/* Marked on Monday, a debt that was paid before the bank was counted on Saturday would leave it twice. */}
                <Campo etiqueta="Pagado el" className="mt-3">
                  <EntradaFecha
                    max={fechaHoyEnZona()}
                    valor={forma.pagadoEn}
                    onCambio={(pagadoEn) => setForma({ ...forma, pagadoEn })}
                  />
                </Campo>
                <p className="mt-1.5 text-sm text-muted-foreground">
                  Ya se marcó como pagado; usa Deshacer en la lista para reabrirlo.
                </p>
              </>
            )}
          </>
        )}
      </div>
    </DialogoFormulario>
  )
}
