/*
 * Tells how many letters or dots fit across each paper width.
 */
import type { AnchoPapel } from '@/printing/DisenoTicket.ts'

/** Letters on a line. */
export const columnasDe = (ancho: AnchoPapel): number => (ancho === 80 ? 48 : 32)

/**
 * Either width has 12 dots to a letter.
 */
export const puntosDe = (ancho: AnchoPapel): 384 | 576 => (ancho === 80 ? 576 : 384)
