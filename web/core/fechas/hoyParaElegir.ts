import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'

/**
 * The branch's today in the device's calendar, in which ranges are chosen. By the device's own clock an owner on a journey, or a
 * computer that has lost the date, would find "Hoy" without sales.
 */
export const hoyParaElegir = (): Date => fechaDeTexto(fechaHoyEnZona())
