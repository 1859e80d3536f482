// Written by `npm run tipos` from the migrations; changes by hand are lost.

export type Json = string | number | boolean | null | { [clave: string]: Json | undefined } | Json[]

export type Database = {
  public: {
    Tables: {
      additional_income: {
        Row: {
          amount: number
          branch_id: string
          category: string | null
          company_id: string
          created_at: string
          evidence_url: string | null
          id: string
          income_date: string
          name: string
          notes: string | null
        }
        Insert: {
          amount: number
          branch_id: string
          category?: string | null
          company_id?: string
          created_at?: string
          evidence_url?: string | null
          id?: string
          income_date: string
          name: string
          notes?: string | null
        }
        Update: {
          amount?: never
          branch_id?: never
          category?: never
          company_id?: never
          created_at?: never
          evidence_url?: never
          id?: never
          income_date?: never
          name?: never
          notes?: never
        }
        Relationships: [
          {
            foreignKeyName: 'additional_income_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'additional_income_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      bodega_compra_items: {
        Row: {
          cantidad: number
          company_id: string
          compra_id: string
          costo_unitario: number
          id: number
          ingredient_id: string
        }
        Insert: {
          cantidad?: never
          company_id?: never
          compra_id?: never
          costo_unitario?: never
          id?: never
          ingredient_id?: never
        }
        Update: {
          cantidad?: never
          company_id?: never
          compra_id?: never
          costo_unitario?: never
          id?: never
          ingredient_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'bodega_compra_items_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'bodega_compra_items_compra_id_fkey'
            columns: ['company_id', 'compra_id']
            isOneToOne: false
            referencedRelation: 'bodega_compras'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'bodega_compra_items_ingredient_id_fkey'
            columns: ['company_id', 'ingredient_id']
            isOneToOne: false
            referencedRelation: 'ingredients'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      bodega_compras: {
        Row: {
          bodega_id: string
          company_id: string
          created_at: string
          factura: string | null
          fecha: string
          folio: number
          id: string
          notas: string | null
          supplier_id: string | null
          total: number
        }
        Insert: {
          bodega_id?: never
          company_id?: never
          created_at?: never
          factura?: never
          fecha?: never
          folio?: never
          id?: never
          notas?: never
          supplier_id?: never
          total?: never
        }
        Update: {
          bodega_id?: never
          company_id?: never
          created_at?: never
          factura?: never
          fecha?: never
          folio?: never
          id?: never
          notas?: never
          supplier_id?: never
          total?: never
        }
        Relationships: [
          {
            foreignKeyName: 'bodega_compras_bodega_id_fkey'
            columns: ['company_id', 'bodega_id']
            isOneToOne: false
            referencedRelation: 'bodegas'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'bodega_compras_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'bodega_compras_supplier_id_fkey'
            columns: ['company_id', 'supplier_id']
            isOneToOne: false
            referencedRelation: 'suppliers'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      bodega_movimientos: {
        Row: {
          bodega_id: string
          cantidad: number
          company_id: string
          created_at: string
          existencia_despues: number
          id: string
          ingredient_id: string
          notas: string | null
          quien: string | null
          tipo: 'compra' | 'traspaso' | 'cancelacion' | 'ajuste' | 'merma'
        }
        Insert: {
          bodega_id?: never
          cantidad?: never
          company_id?: never
          created_at?: never
          existencia_despues?: never
          id?: never
          ingredient_id?: never
          notas?: never
          quien?: never
          tipo?: never
        }
        Update: {
          bodega_id?: never
          cantidad?: never
          company_id?: never
          created_at?: never
          existencia_despues?: never
          id?: never
          ingredient_id?: never
          notas?: never
          quien?: never
          tipo?: never
        }
        Relationships: [
          {
            foreignKeyName: 'bodega_movimientos_bodega_id_fkey'
            columns: ['company_id', 'bodega_id']
            isOneToOne: false
            referencedRelation: 'bodegas'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'bodega_movimientos_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'bodega_movimientos_ingredient_id_fkey'
            columns: ['company_id', 'ingredient_id']
            isOneToOne: false
            referencedRelation: 'ingredients'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      bodega_stock: {
        Row: {
          bodega_id: string
          cantidad: number
          company_id: string
          costo_promedio: number
          ingredient_id: string
          minimo: number
        }
        Insert: {
          bodega_id?: never
          cantidad?: never
          company_id?: never
          costo_promedio?: never
          ingredient_id?: never
          minimo?: never
        }
        Update: {
          bodega_id?: never
          cantidad?: never
          company_id?: never
          costo_promedio?: never
          ingredient_id?: never
          minimo?: never
        }
        Relationships: [
          {
            foreignKeyName: 'bodega_stock_bodega_id_fkey'
            columns: ['company_id', 'bodega_id']
            isOneToOne: false
            referencedRelation: 'bodegas'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'bodega_stock_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'bodega_stock_ingredient_id_fkey'
            columns: ['company_id', 'ingredient_id']
            isOneToOne: false
            referencedRelation: 'ingredients'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      bodegas: {
        Row: {
          activa: boolean
          company_id: string
          created_at: string
          id: string
        }
        Insert: {
          activa?: never
          company_id?: never
          created_at?: never
          id?: never
        }
        Update: {
          activa?: never
          company_id?: never
          created_at?: never
          id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'bodegas_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      branch_stock: {
        Row: {
          branch_id: string
          company_id: string
          current_stock: number
          ingredient_id: string
          min_stock_alert: number | null
        }
        Insert: {
          branch_id: string
          company_id?: never
          current_stock?: never
          ingredient_id: string
          min_stock_alert?: number | null
        }
        Update: {
          branch_id?: string
          company_id?: never
          current_stock?: never
          ingredient_id?: string
          min_stock_alert?: number | null
        }
        Relationships: [
          {
            foreignKeyName: 'branch_stock_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'branch_stock_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'branch_stock_ingredient_id_fkey'
            columns: ['company_id', 'ingredient_id']
            isOneToOne: false
            referencedRelation: 'ingredients'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      branches: {
        Row: {
          address: string | null
          checar_donde_sea: boolean
          company_id: string
          created_at: string
          delivery_zone: Json | null
          display_order: number
          id: string
          is_active: boolean
          lat: number | null
          lng: number | null
          mp_terminales: string[]
          name: string
          pagina: Json | null
          pagina_apagada: Json | null
          phone: string | null
          resena_url: string | null
          slug: string
          terminales_desde: Json
          terminales_hasta: Json
          timezone: string | null
          updated_at: string
          whatsapp: string | null
        }
        Insert: {
          address?: string | null
          checar_donde_sea?: boolean
          company_id?: string
          created_at?: string
          delivery_zone?: Json | null
          display_order?: number
          id?: string
          is_active?: boolean
          lat?: number | null
          lng?: number | null
          mp_terminales?: string[]
          name: string
          pagina?: Json | null
          pagina_apagada?: Json | null
          phone?: string | null
          resena_url?: string | null
          slug: string
          terminales_desde?: Json
          terminales_hasta?: Json
          timezone?: string | null
          updated_at?: string
          whatsapp?: string | null
        }
        Update: {
          address?: string | null
          checar_donde_sea?: boolean
          company_id?: string
          created_at?: string
          delivery_zone?: Json | null
          display_order?: number
          id?: string
          is_active?: boolean
          lat?: number | null
          lng?: number | null
          mp_terminales?: string[]
          name?: string
          pagina?: Json | null
          pagina_apagada?: Json | null
          phone?: string | null
          resena_url?: string | null
          slug?: string
          terminales_desde?: Json
          terminales_hasta?: Json
          timezone?: string | null
          updated_at?: string
          whatsapp?: string | null
        }
        Relationships: [
          {
            foreignKeyName: 'branches_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      business_settings: {
        Row: {
          branch_id: string
          comandera_ancho_mm: number | null
          comandera_host: string | null
          comandera_nombre: string | null
          comandera_puerto: number | null
          comandera_tipo: 'red' | 'local' | null
          delivery_enabled: boolean
          delivery_fee: number
          delivery_min_order: number
          envio_gratis: boolean
          id: string
          pickup_enabled: boolean
          updated_at: string
          usa_comandera: boolean | null
          web_close_time: string
          web_enabled: boolean
          web_open_time: string
          web_schedule_days: string[]
        }
        Insert: {
          branch_id?: never
          comandera_ancho_mm?: never
          comandera_host?: never
          comandera_nombre?: never
          comandera_puerto?: never
          comandera_tipo?: never
          delivery_enabled?: never
          delivery_fee?: never
          delivery_min_order?: never
          envio_gratis?: never
          id?: never
          pickup_enabled?: never
          updated_at?: never
          usa_comandera?: never
          web_close_time?: never
          web_enabled?: never
          web_open_time?: never
          web_schedule_days?: never
        }
        Update: {
          branch_id?: never
          comandera_ancho_mm?: never
          comandera_host?: never
          comandera_nombre?: never
          comandera_puerto?: never
          comandera_tipo?: never
          delivery_enabled?: boolean
          delivery_fee?: number
          delivery_min_order?: number
          envio_gratis?: boolean
          id?: never
          pickup_enabled?: boolean
          updated_at?: never
          usa_comandera?: never
          web_close_time?: string
          web_enabled?: boolean
          web_open_time?: string
          web_schedule_days?: string[]
        }
        Relationships: []
      }
      cash_register_sessions: {
        Row: {
          actual_cash: number | null
          branch_id: string
          card_total: number | null
          closed_at: string | null
          discrepancy: number | null
          expected_cash: number | null
          id: string
          notes: string | null
          opened_at: string
          opening_balance: number
          other_total: number | null
          status: 'open' | 'closed'
          user_id: string
          web_total: number | null
        }
        Insert: {
          actual_cash?: never
          branch_id: string
          card_total?: never
          closed_at?: never
          discrepancy?: never
          expected_cash?: never
          id?: string
          notes?: never
          opened_at?: never
          opening_balance: number
          other_total?: never
          status?: 'open' | 'closed'
          user_id: string
          web_total?: never
        }
        Update: {
          actual_cash?: number | null
          branch_id?: never
          card_total?: number | null
          closed_at?: string | null
          discrepancy?: number | null
          expected_cash?: number | null
          id?: never
          notes?: string | null
          opened_at?: never
          opening_balance?: never
          other_total?: number | null
          status?: 'open' | 'closed'
          user_id?: never
          web_total?: number | null
        }
        Relationships: [
          {
            foreignKeyName: 'cash_register_sessions_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
        ]
      }
      cash_withdrawals: {
        Row: {
          amount: number
          branch_id: string
          created_at: string
          id: string
          reason: string
          session_id: string
          user_id: string
        }
        Insert: {
          amount: number
          branch_id: string
          created_at?: never
          id?: string
          reason: string
          session_id: string
          user_id: string
        }
        Update: {
          amount?: never
          branch_id?: never
          created_at?: never
          id?: never
          reason?: never
          session_id?: never
          user_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'cash_withdrawals_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'cash_withdrawals_session_id_fkey'
            columns: ['session_id']
            isOneToOne: false
            referencedRelation: 'cash_register_sessions'
            referencedColumns: ['id']
          },
        ]
      }
      categories: {
        Row: {
          company_id: string
          display_order: number
          icon: string | null
          id: string
          name: string
        }
        Insert: {
          company_id?: string
          display_order?: number
          icon?: string | null
          id?: string
          name: string
        }
        Update: {
          company_id?: string
          display_order?: number
          icon?: string | null
          id?: string
          name?: string
        }
        Relationships: [
          {
            foreignKeyName: 'categories_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      checklist_areas: {
        Row: {
          color: string
          company_id: string
          description: string | null
          id: string
          is_active: boolean
          name: string
        }
        Insert: {
          color?: string
          company_id?: string
          description?: string | null
          id?: string
          is_active?: boolean
          name: string
        }
        Update: {
          color?: string
          company_id?: string
          description?: string | null
          id?: string
          is_active?: boolean
          name?: string
        }
        Relationships: [
          {
            foreignKeyName: 'checklist_areas_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      checklist_assignments: {
        Row: {
          assigned_by: string | null
          assigned_to: string
          branch_id: string
          completed_at: string | null
          due_date: string
          due_time: string | null
          id: string
          notes: string | null
          pattern_id: string | null
          recurring_days: string[] | null
          started_at: string | null
          status: 'pending' | 'in_progress' | 'completed' | 'overdue' | 'cancelled' | 'pending_approval' | 'rejected'
          supervisor_approved_at: string | null
          supervisor_approved_by: string | null
          template_id: string
        }
        Insert: {
          assigned_by?: string | null
          assigned_to: string
          branch_id: string
          completed_at?: never
          due_date: string
          due_time?: string | null
          id?: string
          notes?: never
          pattern_id?: never
          recurring_days?: string[] | null
          started_at?: never
          status?: never
          supervisor_approved_at?: never
          supervisor_approved_by?: never
          template_id: string
        }
        Update: {
          assigned_by?: never
          assigned_to?: never
          branch_id?: never
          completed_at?: string | null
          due_date?: never
          due_time?: never
          id?: never
          notes?: string | null
          pattern_id?: never
          recurring_days?: never
          started_at?: string | null
          status?: 'pending' | 'in_progress' | 'completed' | 'overdue' | 'cancelled' | 'pending_approval' | 'rejected'
          supervisor_approved_at?: string | null
          supervisor_approved_by?: string | null
          template_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'checklist_assignments_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'checklist_assignments_pattern_id_fkey'
            columns: ['pattern_id']
            isOneToOne: false
            referencedRelation: 'checklist_assignments'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'checklist_assignments_template_id_fkey'
            columns: ['template_id']
            isOneToOne: false
            referencedRelation: 'checklist_templates'
            referencedColumns: ['id']
          },
        ]
      }
      checklist_evidence_photos: {
        Row: {
          branch_id: string
          captured_at: string
          completion_id: string
          id: string
          is_live_photo: boolean
          metadata: Json | null
          photo_url: string
        }
        Insert: {
          branch_id: string
          captured_at?: never
          completion_id: string
          id?: string
          is_live_photo?: boolean
          metadata?: Json | null
          photo_url: string
        }
        Update: {
          branch_id?: never
          captured_at?: never
          completion_id?: never
          id?: never
          is_live_photo?: never
          metadata?: never
          photo_url?: never
        }
        Relationships: [
          {
            foreignKeyName: 'checklist_evidence_photos_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'checklist_evidence_photos_completion_id_fkey'
            columns: ['completion_id']
            isOneToOne: false
            referencedRelation: 'checklist_task_completions'
            referencedColumns: ['id']
          },
        ]
      }
      checklist_task_completions: {
        Row: {
          assignment_id: string
          branch_id: string
          completed_at: string
          completed_by: string
          id: string
          is_compliant: boolean
          notes: string | null
          task_id: string | null
          value_recorded: string | null
        }
        Insert: {
          assignment_id: string
          branch_id: string
          completed_at?: never
          completed_by: string
          id?: string
          is_compliant?: boolean
          notes?: string | null
          task_id?: string | null
          value_recorded?: string | null
        }
        Update: {
          assignment_id?: never
          branch_id?: never
          completed_at?: never
          completed_by?: never
          id?: never
          is_compliant?: boolean
          notes?: string | null
          task_id?: never
          value_recorded?: never
        }
        Relationships: [
          {
            foreignKeyName: 'checklist_task_completions_assignment_id_fkey'
            columns: ['assignment_id']
            isOneToOne: false
            referencedRelation: 'checklist_assignments'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'checklist_task_completions_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'checklist_task_completions_task_id_fkey'
            columns: ['task_id']
            isOneToOne: false
            referencedRelation: 'checklist_tasks'
            referencedColumns: ['id']
          },
        ]
      }
      checklist_tasks: {
        Row: {
          company_id: string
          description: string | null
          evidence_type: 'none' | 'photo_required' | 'text_required' | 'photo_and_text'
          expected_value: string | null
          id: string
          instructions: string | null
          is_critical: boolean
          max_photos: number
          min_photos: number
          order_index: number
          photo_must_be_live: boolean
          requires_notes: boolean
          template_id: string
          title: string
        }
        Insert: {
          company_id?: string
          description?: string | null
          evidence_type?: 'none' | 'photo_required' | 'text_required' | 'photo_and_text'
          expected_value?: string | null
          id?: string
          instructions?: string | null
          is_critical?: boolean
          max_photos?: number
          min_photos?: number
          order_index?: number
          photo_must_be_live?: boolean
          requires_notes?: boolean
          template_id: string
          title: string
        }
        Update: {
          company_id?: string
          description?: string | null
          evidence_type?: 'none' | 'photo_required' | 'text_required' | 'photo_and_text'
          expected_value?: string | null
          id?: string
          instructions?: string | null
          is_critical?: boolean
          max_photos?: number
          min_photos?: number
          order_index?: number
          photo_must_be_live?: boolean
          requires_notes?: boolean
          template_id?: string
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: 'checklist_tasks_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'checklist_tasks_template_id_fkey'
            columns: ['template_id']
            isOneToOne: false
            referencedRelation: 'checklist_templates'
            referencedColumns: ['id']
          },
        ]
      }
      checklist_templates: {
        Row: {
          area_id: string
          company_id: string
          description: string | null
          due_time: string | null
          estimated_duration_minutes: number
          frequency: 'daily' | 'weekly' | 'monthly' | 'one_time'
          id: string
          is_active: boolean
          name: string
          requires_supervisor_approval: boolean
          type: 'daily_operations' | 'repair' | 'audit' | 'maintenance'
        }
        Insert: {
          area_id: string
          company_id?: string
          description?: string | null
          due_time?: string | null
          estimated_duration_minutes?: number
          frequency?: 'daily' | 'weekly' | 'monthly' | 'one_time'
          id?: string
          is_active?: boolean
          name: string
          requires_supervisor_approval?: boolean
          type?: 'daily_operations' | 'repair' | 'audit' | 'maintenance'
        }
        Update: {
          area_id?: string
          company_id?: string
          description?: string | null
          due_time?: string | null
          estimated_duration_minutes?: number
          frequency?: 'daily' | 'weekly' | 'monthly' | 'one_time'
          id?: string
          is_active?: boolean
          name?: string
          requires_supervisor_approval?: boolean
          type?: 'daily_operations' | 'repair' | 'audit' | 'maintenance'
        }
        Relationships: [
          {
            foreignKeyName: 'checklist_templates_area_id_fkey'
            columns: ['area_id']
            isOneToOne: false
            referencedRelation: 'checklist_areas'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'checklist_templates_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      cierres_mes: {
        Row: {
          branch_id: string
          cerrado_at: string
          company_id: string
          datos: Json
          mes: string
        }
        Insert: {
          branch_id?: never
          cerrado_at?: never
          company_id?: never
          datos?: never
          mes?: never
        }
        Update: {
          branch_id?: never
          cerrado_at?: never
          company_id?: never
          datos?: never
          mes?: never
        }
        Relationships: [
          {
            foreignKeyName: 'cierres_mes_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'cierres_mes_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      closure_days: {
        Row: {
          branch_id: string | null
          company_id: string
          date: string
          id: string
          reason: string | null
        }
        Insert: {
          branch_id?: string | null
          company_id?: never
          date: string
          id?: never
          reason?: string | null
        }
        Update: {
          branch_id?: never
          company_id?: never
          date?: never
          id?: never
          reason?: never
        }
        Relationships: [
          {
            foreignKeyName: 'closure_days_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'closure_days_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      club_codigos: {
        Row: {
          codigo: string
          customer_id: string
          intentos: number
          vence_at: string
        }
        Insert: {
          codigo?: never
          customer_id?: never
          intentos?: never
          vence_at?: never
        }
        Update: {
          codigo?: never
          customer_id?: never
          intentos?: never
          vence_at?: never
        }
        Relationships: [
          {
            foreignKeyName: 'club_codigos_customer_id_fkey'
            columns: ['customer_id']
            isOneToOne: true
            referencedRelation: 'customers'
            referencedColumns: ['id']
          },
        ]
      }
      club_config: {
        Row: {
          activo: boolean
          bono_bienvenida: number
          bono_compra_min: number
          company_id: string
          cumple_multiplicador: number
          dias_dobles: number[]
          minimo_uso: number
          pct_base: number
          pct_dias: number
          pct_oro: number
          pct_oro_dias: number
          saldos_desde: string | null
          umbral_oro: number
          ventana_oro_dias: number
          vigencia_dias: number
        }
        Insert: {
          activo?: never
          bono_bienvenida?: never
          bono_compra_min?: never
          company_id?: never
          cumple_multiplicador?: never
          dias_dobles?: never
          minimo_uso?: never
          pct_base?: never
          pct_dias?: never
          pct_oro?: never
          pct_oro_dias?: never
          saldos_desde?: never
          umbral_oro?: never
          ventana_oro_dias?: never
          vigencia_dias?: never
        }
        Update: {
          activo?: never
          bono_bienvenida?: never
          bono_compra_min?: never
          company_id?: never
          cumple_multiplicador?: never
          dias_dobles?: never
          minimo_uso?: never
          pct_base?: never
          pct_dias?: never
          pct_oro?: never
          pct_oro_dias?: never
          saldos_desde?: never
          umbral_oro?: never
          ventana_oro_dias?: never
          vigencia_dias?: never
        }
        Relationships: [
          {
            foreignKeyName: 'club_config_company_id_fkey'
            columns: ['company_id']
            isOneToOne: true
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      club_miembros: {
        Row: {
          codigo: string
          company_id: string
          created_at: string
          customer_id: string
          origen: string | null
          renovado_at: string | null
        }
        Insert: {
          codigo?: never
          company_id?: never
          created_at?: never
          customer_id?: never
          origen?: never
          renovado_at?: never
        }
        Update: {
          codigo?: never
          company_id?: never
          created_at?: never
          customer_id?: never
          origen?: never
          renovado_at?: never
        }
        Relationships: [
          {
            foreignKeyName: 'club_miembros_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'club_miembros_customer_id_fkey'
            columns: ['customer_id']
            isOneToOne: true
            referencedRelation: 'customers'
            referencedColumns: ['id']
          },
        ]
      }
      club_movimientos: {
        Row: {
          company_id: string
          created_at: string
          customer_id: string
          id: string
          monto: number
          nota: string | null
          order_id: string | null
          quien: string | null
          tipo: 'gana' | 'usa' | 'bono' | 'vence' | 'ajuste' | 'reverso'
        }
        Insert: {
          company_id?: never
          created_at?: never
          customer_id?: never
          id?: never
          monto?: never
          nota?: never
          order_id?: never
          quien?: never
          tipo?: never
        }
        Update: {
          company_id?: never
          created_at?: never
          customer_id?: never
          id?: never
          monto?: never
          nota?: never
          order_id?: never
          quien?: never
          tipo?: never
        }
        Relationships: [
          {
            foreignKeyName: 'club_movimientos_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'club_movimientos_customer_id_fkey'
            columns: ['customer_id']
            isOneToOne: false
            referencedRelation: 'customers'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'club_movimientos_order_id_fkey'
            columns: ['order_id']
            isOneToOne: false
            referencedRelation: 'orders'
            referencedColumns: ['id']
          },
        ]
      }
      comandera_estaciones: {
        Row: {
          branch_id: string
          device_id: string
          estado: string | null
          impresora: string | null
          nombre: string | null
          visto_en: string
        }
        Insert: {
          branch_id?: never
          device_id?: never
          estado?: never
          impresora?: never
          nombre?: never
          visto_en?: never
        }
        Update: {
          branch_id?: never
          device_id?: never
          estado?: never
          impresora?: never
          nombre?: never
          visto_en?: never
        }
        Relationships: [
          {
            foreignKeyName: 'comandera_estaciones_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
        ]
      }
      companies: {
        Row: {
          branding: Json
          contact: Json
          country: string
          created_at: string
          currency: string
          id: string
          locale: string
          name: string
          onboarding: Json
          onboarding_completed_at: string | null
          slug: string
          status: 'active' | 'suspended' | 'cancelled'
          tax_rate: number | null
          timezone: string
        }
        Insert: {
          branding?: never
          contact?: never
          country?: never
          created_at?: never
          currency?: never
          id?: never
          locale?: never
          name?: never
          onboarding?: never
          onboarding_completed_at?: never
          slug?: never
          status?: never
          tax_rate?: never
          timezone?: never
        }
        Update: {
          branding?: never
          contact?: Json
          country?: never
          created_at?: never
          currency?: never
          id?: never
          locale?: never
          name?: string
          onboarding?: never
          onboarding_completed_at?: never
          slug?: never
          status?: never
          tax_rate?: never
          timezone?: never
        }
        Relationships: []
      }
      company_content: {
        Row: {
          company_id: string
          content: Json
        }
        Insert: {
          company_id?: never
          content?: never
        }
        Update: {
          company_id?: never
          content?: never
        }
        Relationships: [
          {
            foreignKeyName: 'company_content_company_id_fkey'
            columns: ['company_id']
            isOneToOne: true
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      company_domains: {
        Row: {
          company_id: string
          created_at: string
          error: string | null
          estado: string
          host: string
          principal: boolean
          revision: Json | null
          txt_valor: string
          verified_at: string | null
          vigilado_at: string | null
        }
        Insert: {
          company_id?: never
          created_at?: never
          error?: never
          estado?: never
          host?: never
          principal?: never
          revision?: never
          txt_valor?: never
          verified_at?: never
          vigilado_at?: never
        }
        Update: {
          company_id?: never
          created_at?: never
          error?: never
          estado?: never
          host?: never
          principal?: never
          revision?: never
          txt_valor?: never
          verified_at?: never
          vigilado_at?: never
        }
        Relationships: [
          {
            foreignKeyName: 'company_domains_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      company_integration_secrets: {
        Row: {
          company_id: string
          name: string
          provider: string
          updated_at: string
          value: string
        }
        Insert: {
          company_id?: never
          name?: never
          provider?: never
          updated_at?: never
          value?: never
        }
        Update: {
          company_id?: never
          name?: never
          provider?: never
          updated_at?: never
          value?: never
        }
        Relationships: [
          {
            foreignKeyName: 'company_integration_secrets_company_id_provider_fkey'
            columns: ['company_id', 'provider']
            isOneToOne: false
            referencedRelation: 'company_integrations'
            referencedColumns: ['company_id', 'provider']
          },
        ]
      }
      company_integrations: {
        Row: {
          company_id: string
          config: Json
          enabled: boolean
          problema: 'llave_rechazada' | 'de_prueba' | null
          problema_at: string | null
          provider: 'stripe' | 'mercadopago' | 'resend' | 'labsmobile' | 'messagebird' | 'meta_pixel' | 'meta_capi' | 'google_places' | 'kitchen' | 'api_key'
          secret_hint: Json
          updated_at: string
        }
        Insert: {
          company_id?: never
          config?: never
          enabled?: never
          problema?: never
          problema_at?: never
          provider?: never
          secret_hint?: never
          updated_at?: never
        }
        Update: {
          company_id?: never
          config?: never
          enabled?: never
          problema?: never
          problema_at?: never
          provider?: never
          secret_hint?: never
          updated_at?: never
        }
        Relationships: [
          {
            foreignKeyName: 'company_integrations_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      compound_recipe_ingredients: {
        Row: {
          company_id: string
          compound_recipe_id: string
          id: number
          ingredient_id: string
          quantity: number
        }
        Insert: {
          company_id?: string
          compound_recipe_id: string
          id?: never
          ingredient_id: string
          quantity: number
        }
        Update: {
          company_id?: never
          compound_recipe_id?: never
          id?: never
          ingredient_id?: never
          quantity?: never
        }
        Relationships: [
          {
            foreignKeyName: 'compound_recipe_ingredients_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'compound_recipe_ingredients_compound_recipe_id_fkey'
            columns: ['company_id', 'compound_recipe_id']
            isOneToOne: false
            referencedRelation: 'compound_recipes'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'compound_recipe_ingredients_ingredient_id_fkey'
            columns: ['company_id', 'ingredient_id']
            isOneToOne: false
            referencedRelation: 'ingredients'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      compound_recipes: {
        Row: {
          company_id: string
          created_at: string
          id: string
          preparation_notes: string | null
          result_ingredient_id: string | null
          result_name: string
          result_unit: string
          yield_quantity: number
        }
        Insert: {
          company_id?: string
          created_at?: string
          id?: string
          preparation_notes?: string | null
          result_ingredient_id?: string | null
          result_name: string
          result_unit: string
          yield_quantity: number
        }
        Update: {
          company_id?: string
          created_at?: string
          id?: string
          preparation_notes?: string | null
          result_ingredient_id?: string | null
          result_name?: string
          result_unit?: string
          yield_quantity?: number
        }
        Relationships: [
          {
            foreignKeyName: 'compound_recipes_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'compound_recipes_result_ingredient_id_fkey'
            columns: ['company_id', 'result_ingredient_id']
            isOneToOne: false
            referencedRelation: 'ingredients'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      conflictos_sync: {
        Row: {
          branch_id: string
          clave: string | null
          created_at: string
          devolucion: 'en_camino' | 'hecha' | 'fallida' | null
          error: string
          id: string
          nota: string | null
          op_id: string
          payload: Json
          resuelto_at: string | null
          resuelto_por: string | null
          tipo: string
          user_id: string | null
        }
        Insert: {
          branch_id?: never
          clave?: never
          created_at?: never
          devolucion?: never
          error?: never
          id?: never
          nota?: never
          op_id?: never
          payload?: never
          resuelto_at?: never
          resuelto_por?: never
          tipo?: never
          user_id?: never
        }
        Update: {
          branch_id?: never
          clave?: never
          created_at?: never
          devolucion?: never
          error?: never
          id?: never
          nota?: never
          op_id?: never
          payload?: never
          resuelto_at?: never
          resuelto_por?: never
          tipo?: never
          user_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'conflictos_sync_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
        ]
      }
      conversion_inputs: {
        Row: {
          company_id: string
          conversion_id: string
          id: number
          ingredient_id: string
          quantity: number
        }
        Insert: {
          company_id?: string
          conversion_id: string
          id?: never
          ingredient_id: string
          quantity: number
        }
        Update: {
          company_id?: never
          conversion_id?: never
          id?: never
          ingredient_id?: never
          quantity?: never
        }
        Relationships: [
          {
            foreignKeyName: 'conversion_inputs_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'conversion_inputs_conversion_id_fkey'
            columns: ['company_id', 'conversion_id']
            isOneToOne: false
            referencedRelation: 'ingredient_conversions'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'conversion_inputs_ingredient_id_fkey'
            columns: ['company_id', 'ingredient_id']
            isOneToOne: false
            referencedRelation: 'ingredients'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      costos_centrales: {
        Row: {
          company_id: string
          concepto: string
          fecha: string
          id: string
          monto: number
        }
        Insert: {
          company_id?: string
          concepto: string
          fecha: string
          id?: string
          monto: number
        }
        Update: {
          company_id?: never
          concepto?: never
          fecha?: never
          id?: never
          monto?: never
        }
        Relationships: [
          {
            foreignKeyName: 'costos_centrales_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      coverage_misses: {
        Row: {
          address: string | null
          company_id: string
          created_at: string
          customer_id: string | null
          id: string
          lat: number
          lng: number
          total: number | null
        }
        Insert: {
          address?: never
          company_id?: never
          created_at?: never
          customer_id?: never
          id?: never
          lat?: never
          lng?: never
          total?: never
        }
        Update: {
          address?: never
          company_id?: never
          created_at?: never
          customer_id?: never
          id?: never
          lat?: never
          lng?: never
          total?: never
        }
        Relationships: [
          {
            foreignKeyName: 'coverage_misses_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'coverage_misses_customer_id_fkey'
            columns: ['customer_id']
            isOneToOne: false
            referencedRelation: 'customers'
            referencedColumns: ['id']
          },
        ]
      }
      cupones: {
        Row: {
          activo: boolean
          codigo: string
          company_id: string
          created_at: string
          es_bienvenida: boolean
          porcentaje: number
        }
        Insert: {
          activo?: never
          codigo?: never
          company_id?: never
          created_at?: never
          es_bienvenida?: never
          porcentaje?: never
        }
        Update: {
          activo?: never
          codigo?: never
          company_id?: never
          created_at?: never
          es_bienvenida?: never
          porcentaje?: never
        }
        Relationships: [
          {
            foreignKeyName: 'cupones_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      customer_addresses: {
        Row: {
          address: string
          company_id: string
          cross_streets: string | null
          customer_id: string
          id: string
          is_default: boolean
          latitude: number | null
          longitude: number | null
          notes: string | null
        }
        Insert: {
          address: string
          company_id?: never
          cross_streets?: string | null
          customer_id: string
          id?: string
          is_default?: boolean
          latitude?: number | null
          longitude?: number | null
          notes?: string | null
        }
        Update: {
          address?: never
          company_id?: never
          cross_streets?: never
          customer_id?: never
          id?: never
          is_default?: boolean
          latitude?: never
          longitude?: never
          notes?: never
        }
        Relationships: [
          {
            foreignKeyName: 'customer_addresses_company_id_customer_id_fkey'
            columns: ['company_id', 'customer_id']
            isOneToOne: false
            referencedRelation: 'customers'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      customers: {
        Row: {
          acepta_promos: boolean | null
          company_id: string
          created_at: string
          cuenta_desde: string | null
          cumple: string | null
          email: string | null
          id: string
          name: string
          notes: string | null
          phone: string
          preferred_payment: 'efectivo' | 'transferencia' | 'tarjeta' | null
          source: string | null
          telefono_verificado: boolean
          user_id: string | null
        }
        Insert: {
          acepta_promos?: never
          company_id?: never
          created_at?: never
          cuenta_desde?: never
          cumple?: never
          email?: string | null
          id?: string
          name: string
          notes?: string | null
          phone: string
          preferred_payment?: never
          source?: string | null
          telefono_verificado?: never
          user_id?: never
        }
        Update: {
          acepta_promos?: never
          company_id?: never
          created_at?: never
          cuenta_desde?: never
          cumple?: never
          email?: never
          id?: never
          name?: string
          notes?: string | null
          phone?: string
          preferred_payment?: never
          source?: never
          telefono_verificado?: never
          user_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'customers_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      deleted_sales_audit: {
        Row: {
          branch_id: string
          caja_cerrada: string | null
          deleted_at: string
          deleted_by: string
          id: string
          is_takeaway: boolean
          justification: string
          order_ids: string[]
          table_number: number | null
          total: number
        }
        Insert: {
          branch_id?: never
          caja_cerrada?: never
          deleted_at?: never
          deleted_by?: never
          id?: never
          is_takeaway?: never
          justification?: never
          order_ids?: never
          table_number?: never
          total?: never
        }
        Update: {
          branch_id?: never
          caja_cerrada?: never
          deleted_at?: never
          deleted_by?: never
          id?: never
          is_takeaway?: never
          justification?: never
          order_ids?: never
          table_number?: never
          total?: never
        }
        Relationships: [
          {
            foreignKeyName: 'deleted_sales_audit_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'deleted_sales_audit_caja_cerrada_fkey'
            columns: ['caja_cerrada']
            isOneToOne: false
            referencedRelation: 'cash_register_sessions'
            referencedColumns: ['id']
          },
        ]
      }
      delivery_assignments: {
        Row: {
          assigned_at: string
          branch_id: string
          company_id: string
          current_lat: number | null
          current_lng: number | null
          delivered_at: string | null
          delivery_sequence: number | null
          driver_id: string
          id: string
          location_updated_at: string | null
          order_id: string
          started_at: string | null
          status: 'assigned' | 'en_route' | 'delivered' | 'cancelled'
          tracking_token: string
        }
        Insert: {
          assigned_at?: never
          branch_id: string
          company_id?: never
          current_lat?: never
          current_lng?: never
          delivered_at?: never
          delivery_sequence?: never
          driver_id: string
          id?: never
          location_updated_at?: never
          order_id: string
          started_at?: never
          status?: 'assigned' | 'en_route' | 'delivered' | 'cancelled'
          tracking_token?: never
        }
        Update: {
          assigned_at?: string
          branch_id?: never
          company_id?: never
          current_lat?: number | null
          current_lng?: number | null
          delivered_at?: string | null
          delivery_sequence?: never
          driver_id?: string
          id?: never
          location_updated_at?: string | null
          order_id?: never
          started_at?: string | null
          status?: 'assigned' | 'en_route' | 'delivered' | 'cancelled'
          tracking_token?: never
        }
        Relationships: [
          {
            foreignKeyName: 'delivery_assignments_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'delivery_assignments_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'delivery_assignments_driver_id_fkey'
            columns: ['company_id', 'driver_id']
            isOneToOne: false
            referencedRelation: 'profiles'
            referencedColumns: ['company_id', 'user_id']
          },
          {
            foreignKeyName: 'delivery_assignments_order_id_fkey'
            columns: ['order_id']
            isOneToOne: true
            referencedRelation: 'orders'
            referencedColumns: ['id']
          },
        ]
      }
      device_tokens: {
        Row: {
          branch_id: string | null
          company_id: string
          created_at: string
          customer_id: string | null
          enabled: boolean
          platform: 'ios' | 'android'
          token: string
          user_id: string | null
        }
        Insert: {
          branch_id?: never
          company_id?: never
          created_at?: never
          customer_id?: never
          enabled?: never
          platform?: never
          token?: never
          user_id?: never
        }
        Update: {
          branch_id?: never
          company_id?: never
          created_at?: never
          customer_id?: never
          enabled?: never
          platform?: never
          token?: never
          user_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'device_tokens_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'device_tokens_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'device_tokens_customer_id_fkey'
            columns: ['customer_id']
            isOneToOne: false
            referencedRelation: 'customers'
            referencedColumns: ['id']
          },
        ]
      }
      expense_items: {
        Row: {
          amount: number | null
          aplicado_at: string | null
          aplicado_por: string | null
          company_id: string
          description: string
          expense_id: string
          id: string
          ingredient_id: string | null
          line_no: number
          quantity: number | null
          status: 'pendiente' | 'aplicado' | 'ignorado'
          stock_quantity: number | null
          suggestion: Json | null
          unit: string | null
        }
        Insert: {
          amount?: never
          aplicado_at?: never
          aplicado_por?: never
          company_id?: never
          description?: never
          expense_id?: never
          id?: never
          ingredient_id?: never
          line_no?: never
          quantity?: never
          status?: never
          stock_quantity?: never
          suggestion?: never
          unit?: never
        }
        Update: {
          amount?: never
          aplicado_at?: never
          aplicado_por?: never
          company_id?: never
          description?: never
          expense_id?: never
          id?: never
          ingredient_id?: never
          line_no?: never
          quantity?: never
          status?: 'pendiente' | 'aplicado' | 'ignorado'
          stock_quantity?: never
          suggestion?: never
          unit?: never
        }
        Relationships: [
          {
            foreignKeyName: 'expense_items_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'expense_items_expense_id_fkey'
            columns: ['company_id', 'expense_id']
            isOneToOne: false
            referencedRelation: 'expenses'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'expense_items_ingredient_id_fkey'
            columns: ['company_id', 'ingredient_id']
            isOneToOne: false
            referencedRelation: 'ingredients'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      expenses: {
        Row: {
          amount: number
          branch_id: string
          category: string | null
          company_id: string
          created_at: string
          evidence_url: string | null
          expense_date: string
          id: string
          name: string
          needs_review: boolean
          notes: string | null
          pagado_en: string | null
          pago_anotado_at: string | null
          payment_method: string | null
          por_pagar_a: string | null
          registered_by_name: string | null
          source: string | null
          supplier: string | null
        }
        Insert: {
          amount: number
          branch_id: string
          category?: string | null
          company_id?: never
          created_at?: never
          evidence_url?: string | null
          expense_date: string
          id?: string
          name: string
          needs_review?: boolean
          notes?: string | null
          pagado_en?: string | null
          pago_anotado_at?: never
          payment_method?: string | null
          por_pagar_a?: string | null
          registered_by_name?: never
          source?: string | null
          supplier?: string | null
        }
        Update: {
          amount?: number
          branch_id?: never
          category?: string | null
          company_id?: never
          created_at?: never
          evidence_url?: string | null
          expense_date?: string
          id?: never
          name?: string
          needs_review?: boolean
          notes?: string | null
          pagado_en?: string | null
          pago_anotado_at?: never
          payment_method?: string | null
          por_pagar_a?: string | null
          registered_by_name?: never
          source?: string | null
          supplier?: string | null
        }
        Relationships: [
          {
            foreignKeyName: 'expenses_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'expenses_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      fixed_expenses: {
        Row: {
          amount: number
          branch_id: string
          category: string | null
          company_id: string
          created_at: string
          due_day: number | null
          frequency: string
          id: string
          is_active: boolean
          name: string
          notes: string | null
          service_number: string | null
        }
        Insert: {
          amount: number
          branch_id: string
          category?: string | null
          company_id?: string
          created_at?: string
          due_day?: number | null
          frequency?: string
          id?: string
          is_active?: boolean
          name: string
          notes?: string | null
          service_number?: string | null
        }
        Update: {
          amount?: number
          branch_id?: string
          category?: string | null
          company_id?: string
          created_at?: string
          due_day?: number | null
          frequency?: string
          id?: string
          is_active?: boolean
          name?: string
          notes?: string | null
          service_number?: string | null
        }
        Relationships: [
          {
            foreignKeyName: 'fixed_expenses_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'fixed_expenses_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      floor_plan_areas: {
        Row: {
          branch_id: string
          color: string
          display_order: number
          height: number
          id: string
          name: string
          position_x: number
          position_y: number
          shape: 'rectangle' | 'circle'
          width: number
        }
        Insert: {
          branch_id: string
          color: string
          display_order?: number
          height: number
          id?: string
          name: string
          position_x?: number
          position_y?: number
          shape?: 'rectangle' | 'circle'
          width: number
        }
        Update: {
          branch_id?: never
          color?: string
          display_order?: number
          height?: number
          id?: never
          name?: string
          position_x?: number
          position_y?: number
          shape?: 'rectangle' | 'circle'
          width?: number
        }
        Relationships: [
          {
            foreignKeyName: 'floor_plan_areas_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
        ]
      }
      ingredient_conversions: {
        Row: {
          company_id: string
          created_at: string
          id: string
          notes: string | null
          result_ingredient_id: string | null
          result_name: string
          result_quantity: number
          result_unit: string
          source_ingredient_id: string | null
          source_quantity: number
        }
        Insert: {
          company_id?: string
          created_at?: string
          id?: string
          notes?: string | null
          result_ingredient_id?: string | null
          result_name: string
          result_quantity: number
          result_unit: string
          source_ingredient_id?: string | null
          source_quantity: number
        }
        Update: {
          company_id?: string
          created_at?: string
          id?: string
          notes?: string | null
          result_ingredient_id?: string | null
          result_name?: string
          result_quantity?: number
          result_unit?: string
          source_ingredient_id?: string | null
          source_quantity?: number
        }
        Relationships: [
          {
            foreignKeyName: 'ingredient_conversions_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'ingredient_conversions_result_ingredient_id_fkey'
            columns: ['company_id', 'result_ingredient_id']
            isOneToOne: false
            referencedRelation: 'ingredients'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'ingredient_conversions_source_ingredient_id_fkey'
            columns: ['company_id', 'source_ingredient_id']
            isOneToOne: false
            referencedRelation: 'ingredients'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      ingredients: {
        Row: {
          company_id: string
          cost_per_unit: number | null
          current_stock: number
          id: string
          min_stock_alert: number | null
          name: string
          notes: string | null
          supplier_id: string | null
          type: 'base' | 'prepared' | 'compound'
          unit: 'kg' | 'g' | 'L' | 'ml' | 'pza' | 'hoja' | 'unidad'
          yield_factor: number
        }
        Insert: {
          company_id?: string
          cost_per_unit?: number | null
          current_stock?: number
          id?: string
          min_stock_alert?: number | null
          name: string
          notes?: string | null
          supplier_id?: string | null
          type?: 'base' | 'prepared' | 'compound'
          unit?: 'kg' | 'g' | 'L' | 'ml' | 'pza' | 'hoja' | 'unidad'
          yield_factor?: number
        }
        Update: {
          company_id?: never
          cost_per_unit?: number | null
          current_stock?: never
          id?: never
          min_stock_alert?: number | null
          name?: string
          notes?: string | null
          supplier_id?: string | null
          type?: 'base' | 'prepared' | 'compound'
          unit?: 'kg' | 'g' | 'L' | 'ml' | 'pza' | 'hoja' | 'unidad'
          yield_factor?: number
        }
        Relationships: [
          {
            foreignKeyName: 'ingredients_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'ingredients_supplier_id_fkey'
            columns: ['company_id', 'supplier_id']
            isOneToOne: false
            referencedRelation: 'suppliers'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      internal_consumption: {
        Row: {
          branch_id: string
          created_at: string
          fecha: string
          id: string
          kind: 'personal' | 'cortesia' | 'merma' | 'prueba'
          person_name: string
          product_id: string | null
          product_name: string
          quantity: number
          reason: string | null
          registro: string | null
          unit_cost: number | null
          unit_price: number
        }
        Insert: {
          branch_id?: never
          created_at?: never
          fecha?: never
          id?: never
          kind?: never
          person_name?: never
          product_id?: never
          product_name?: never
          quantity?: never
          reason?: never
          registro?: never
          unit_cost?: never
          unit_price?: never
        }
        Update: {
          branch_id?: never
          created_at?: never
          fecha?: never
          id?: never
          kind?: never
          person_name?: never
          product_id?: never
          product_name?: never
          quantity?: never
          reason?: never
          registro?: never
          unit_cost?: never
          unit_price?: never
        }
        Relationships: []
      }
      inversion_aportaciones: {
        Row: {
          branch_id: string
          company_id: string
          concepto: string
          fecha: string
          id: string
          monto: number
          user_id: string | null
        }
        Insert: {
          branch_id: string
          company_id?: string
          concepto: string
          fecha: string
          id?: string
          monto: number
          user_id?: string | null
        }
        Update: {
          branch_id?: never
          company_id?: never
          concepto?: never
          fecha?: never
          id?: never
          monto?: never
          user_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'inversion_aportaciones_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'inversion_aportaciones_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      inversion_participaciones: {
        Row: {
          branch_id: string
          company_id: string
          desde: string
          id: string
          porcentaje: number
          user_id: string
        }
        Insert: {
          branch_id: string
          company_id?: string
          desde: string
          id?: string
          porcentaje: number
          user_id: string
        }
        Update: {
          branch_id?: never
          company_id?: never
          desde?: never
          id?: never
          porcentaje?: never
          user_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'inversion_participaciones_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'inversion_participaciones_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      inversion_repartos: {
        Row: {
          branch_id: string
          company_id: string
          created_at: string
          fecha: string
          id: string
          monto: number
          notas: string | null
          user_id: string
        }
        Insert: {
          branch_id: string
          company_id?: string
          created_at?: string
          fecha: string
          id?: string
          monto: number
          notas?: string | null
          user_id: string
        }
        Update: {
          branch_id?: never
          company_id?: never
          created_at?: never
          fecha?: never
          id?: never
          monto?: never
          notas?: never
          user_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'inversion_repartos_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'inversion_repartos_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      kb_articles: {
        Row: {
          category_id: string
          company_id: string
          content: string
          display_order: number
          id: string
          is_published: boolean
          title: string
          updated_at: string
        }
        Insert: {
          category_id: string
          company_id?: string
          content: string
          display_order?: number
          id?: string
          is_published?: boolean
          title: string
          updated_at?: string
        }
        Update: {
          category_id?: string
          company_id?: string
          content?: string
          display_order?: number
          id?: string
          is_published?: boolean
          title?: string
          updated_at?: string
        }
        Relationships: [
          {
            foreignKeyName: 'kb_articles_category_id_fkey'
            columns: ['category_id']
            isOneToOne: false
            referencedRelation: 'kb_categories'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'kb_articles_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      kb_categories: {
        Row: {
          company_id: string
          description: string | null
          display_order: number
          id: string
          name: string
          updated_at: string
        }
        Insert: {
          company_id?: string
          description?: string | null
          display_order?: number
          id?: string
          name: string
          updated_at?: string
        }
        Update: {
          company_id?: string
          description?: string | null
          display_order?: number
          id?: string
          name?: string
          updated_at?: string
        }
        Relationships: [
          {
            foreignKeyName: 'kb_categories_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      kitchen_completed_batches: {
        Row: {
          batch_id: string
          branch_id: string
          completed_at: string
          id: string
        }
        Insert: {
          batch_id: string
          branch_id: string
          completed_at?: never
          id?: never
        }
        Update: {
          batch_id?: never
          branch_id?: never
          completed_at?: never
          id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'kitchen_completed_batches_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
        ]
      }
      kitchen_crossed_items: {
        Row: {
          branch_id: string
          crossed_at: string
          order_item_id: string
        }
        Insert: {
          branch_id: string
          crossed_at?: never
          order_item_id: string
        }
        Update: {
          branch_id?: never
          crossed_at?: never
          order_item_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'kitchen_crossed_items_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'kitchen_crossed_items_order_item_id_fkey'
            columns: ['order_item_id']
            isOneToOne: true
            referencedRelation: 'order_items'
            referencedColumns: ['id']
          },
        ]
      }
      kitchen_settings: {
        Row: {
          branch_id: string
          created_at: string
          id: string
          minutos_amarillo: number | null
          minutos_rojo: number | null
          updated_at: string | null
        }
        Insert: {
          branch_id?: never
          created_at?: never
          id?: never
          minutos_amarillo?: never
          minutos_rojo?: never
          updated_at?: never
        }
        Update: {
          branch_id?: never
          created_at?: never
          id?: never
          minutos_amarillo?: number | null
          minutos_rojo?: number | null
          updated_at?: string | null
        }
        Relationships: [
          {
            foreignKeyName: 'kitchen_settings_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: true
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
        ]
      }
      medios_videos: {
        Row: {
          bytes_original: number | null
          clave: string
          company_id: string
          created_at: string
          duracion: number | null
          error: string | null
          estado: 'en_fila' | 'procesando' | 'listo' | 'error'
          id: string
          inicio: number
          intentos: number
          latido: string | null
          nombre: string
          pesos: Json
          progreso: number
        }
        Insert: {
          bytes_original?: never
          clave?: never
          company_id?: never
          created_at?: never
          duracion?: never
          error?: never
          estado?: never
          id?: never
          inicio?: never
          intentos?: never
          latido?: never
          nombre?: never
          pesos?: never
          progreso?: never
        }
        Update: {
          bytes_original?: never
          clave?: never
          company_id?: never
          created_at?: never
          duracion?: never
          error?: never
          estado?: never
          id?: never
          inicio?: never
          intentos?: never
          latido?: never
          nombre?: never
          pesos?: never
          progreso?: never
        }
        Relationships: [
          {
            foreignKeyName: 'medios_videos_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      menu_banners: {
        Row: {
          company_id: string
          id: string
          image_url: string
          is_active: boolean
          link_url: string | null
          sort_order: number
          title: string | null
        }
        Insert: {
          company_id?: string
          id?: string
          image_url: string
          is_active?: boolean
          link_url?: string | null
          sort_order?: number
          title?: string | null
        }
        Update: {
          company_id?: string
          id?: string
          image_url?: string
          is_active?: boolean
          link_url?: string | null
          sort_order?: number
          title?: string | null
        }
        Relationships: [
          {
            foreignKeyName: 'menu_banners_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      mp_cargos: {
        Row: {
          comercio: string | null
          company_id: string
          estado: string
          expense_id: string | null
          fecha: string
          gasto_por_crear: string
          id: string
          ignorado: boolean
          monto: number
          nota: string | null
          reembolsado: number | null
        }
        Insert: {
          comercio?: never
          company_id?: never
          estado?: never
          expense_id?: never
          fecha?: never
          gasto_por_crear?: never
          id?: never
          ignorado?: never
          monto?: never
          nota?: never
          reembolsado?: never
        }
        Update: {
          comercio?: never
          company_id?: never
          estado?: never
          expense_id?: never
          fecha?: never
          gasto_por_crear?: never
          id?: never
          ignorado?: never
          monto?: never
          nota?: never
          reembolsado?: never
        }
        Relationships: [
          {
            foreignKeyName: 'mp_cargos_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'mp_cargos_expense_id_fkey'
            columns: ['company_id', 'expense_id']
            isOneToOne: false
            referencedRelation: 'expenses'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      mp_cobros: {
        Row: {
          branch_id: string | null
          comision: number
          company_id: string
          estado: string
          fecha: string
          id: string
          marca: string | null
          monto: number
          nota: string | null
          propina: number
          reembolsado: number | null
          revisado: boolean
          terminal: string | null
          tipo: string | null
        }
        Insert: {
          branch_id?: never
          comision?: never
          company_id?: never
          estado?: never
          fecha?: never
          id?: never
          marca?: never
          monto?: never
          nota?: never
          propina?: never
          reembolsado?: never
          revisado?: never
          terminal?: never
          tipo?: never
        }
        Update: {
          branch_id?: never
          comision?: never
          company_id?: never
          estado?: never
          fecha?: never
          id?: never
          marca?: never
          monto?: never
          nota?: never
          propina?: never
          reembolsado?: never
          revisado?: never
          terminal?: never
          tipo?: never
        }
        Relationships: [
          {
            foreignKeyName: 'mp_cobros_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'mp_cobros_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      order_feedback: {
        Row: {
          company_id: string
          order_id: string
          rating: number | null
          responded_at: string | null
        }
        Insert: {
          company_id?: never
          order_id?: never
          rating?: never
          responded_at?: never
        }
        Update: {
          company_id?: never
          order_id?: never
          rating?: never
          responded_at?: never
        }
        Relationships: [
          {
            foreignKeyName: 'order_feedback_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'order_feedback_order_id_fkey'
            columns: ['order_id']
            isOneToOne: true
            referencedRelation: 'orders'
            referencedColumns: ['id']
          },
        ]
      }
      order_items: {
        Row: {
          armado: string[] | null
          batch_id: string | null
          branch_id: string
          company_id: string
          created_at: string
          id: string
          menu_price: number | null
          notes: string | null
          orden: number
          order_id: string
          product_id: string | null
          product_name: string
          promo_grupo: string | null
          promo_id: string | null
          protein_id: string | null
          quantity: number
          recibido_en: string | null
          subtotal: number
          unit_price: number
        }
        Insert: {
          armado?: never
          batch_id?: never
          branch_id?: never
          company_id?: never
          created_at?: never
          id?: never
          menu_price?: never
          notes?: never
          orden?: never
          order_id?: never
          product_id?: never
          product_name?: never
          promo_grupo?: never
          promo_id?: never
          protein_id?: never
          quantity?: never
          recibido_en?: never
          subtotal?: never
          unit_price?: never
        }
        Update: {
          armado?: never
          batch_id?: never
          branch_id?: never
          company_id?: never
          created_at?: never
          id?: never
          menu_price?: never
          notes?: never
          orden?: never
          order_id?: never
          product_id?: never
          product_name?: never
          promo_grupo?: never
          promo_id?: never
          protein_id?: never
          quantity?: never
          recibido_en?: never
          subtotal?: never
          unit_price?: never
        }
        Relationships: [
          {
            foreignKeyName: 'order_items_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'order_items_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'order_items_order_id_fkey'
            columns: ['order_id']
            isOneToOne: false
            referencedRelation: 'orders'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'order_items_product_id_fkey'
            columns: ['product_id']
            isOneToOne: false
            referencedRelation: 'products'
            referencedColumns: ['id']
          },
        ]
      }
      order_payments: {
        Row: {
          company_id: string
          id: string
          metodo: 'efectivo' | 'tarjeta' | 'transferencia' | 'app' | 'tarjeta_web'
          monto: number
          offline: boolean
          orden: number
          order_id: string
          referencia: string | null
        }
        Insert: {
          company_id?: never
          id?: never
          metodo?: never
          monto?: never
          offline?: never
          orden?: never
          order_id?: never
          referencia?: never
        }
        Update: {
          company_id?: never
          id?: never
          metodo?: never
          monto?: never
          offline?: never
          orden?: never
          order_id?: never
          referencia?: never
        }
        Relationships: [
          {
            foreignKeyName: 'order_payments_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'order_payments_order_id_fkey'
            columns: ['order_id']
            isOneToOne: false
            referencedRelation: 'orders'
            referencedColumns: ['id']
          },
        ]
      }
      orders: {
        Row: {
          branch_id: string
          cancel_reason: string | null
          cancelled_at: string | null
          cancelled_by: string | null
          cash_session_id: string | null
          club_usado: number
          company_id: string
          created_at: string
          customer_address: string | null
          customer_id: string | null
          customer_name: string | null
          customer_phone: string | null
          de_su_cuenta: boolean
          delivery_fee: number
          delivery_lat: number | null
          delivery_lng: number | null
          discount_amount: number
          discount_reason: string | null
          driver_id: string | null
          guests: number | null
          id: string
          is_bot: boolean
          is_call_center: boolean
          is_takeaway: boolean
          notes: string | null
          order_number: string | null
          order_type: 'dine_in' | 'pickup' | 'delivery'
          paid_at: string | null
          paid_online: boolean
          payment_method: string | null
          promised_at: string | null
          public_token: string
          solicitud_huella: string | null
          solicitud_key: string | null
          source: 'local' | 'web'
          status: 'pendiente' | 'preparando' | 'preparado' | 'pagado' | 'cancelado'
          table_branch_id: string | null
          table_id: string | null
          tips: number
          total: number
          waiter_id: string | null
        }
        Insert: {
          branch_id?: never
          cancel_reason?: never
          cancelled_at?: never
          cancelled_by?: never
          cash_session_id?: never
          club_usado?: never
          company_id?: never
          created_at?: never
          customer_address?: never
          customer_id?: never
          customer_name?: never
          customer_phone?: never
          de_su_cuenta?: never
          delivery_fee?: never
          delivery_lat?: never
          delivery_lng?: never
          discount_amount?: never
          discount_reason?: never
          driver_id?: never
          guests?: never
          id?: never
          is_bot?: never
          is_call_center?: never
          is_takeaway?: never
          notes?: never
          order_number?: never
          order_type?: never
          paid_at?: never
          paid_online?: never
          payment_method?: never
          promised_at?: never
          public_token?: never
          solicitud_huella?: never
          solicitud_key?: never
          source?: never
          status?: never
          table_branch_id?: never
          table_id?: never
          tips?: never
          total?: never
          waiter_id?: never
        }
        Update: {
          branch_id?: never
          cancel_reason?: never
          cancelled_at?: never
          cancelled_by?: never
          cash_session_id?: never
          club_usado?: never
          company_id?: never
          created_at?: never
          customer_address?: never
          customer_id?: never
          customer_name?: never
          customer_phone?: never
          de_su_cuenta?: never
          delivery_fee?: never
          delivery_lat?: never
          delivery_lng?: never
          discount_amount?: never
          discount_reason?: never
          driver_id?: string | null
          guests?: never
          id?: never
          is_bot?: never
          is_call_center?: never
          is_takeaway?: never
          notes?: never
          order_number?: never
          order_type?: never
          paid_at?: never
          paid_online?: never
          payment_method?: never
          promised_at?: never
          public_token?: never
          solicitud_huella?: never
          solicitud_key?: never
          source?: never
          status?: never
          table_branch_id?: never
          table_id?: string | null
          tips?: never
          total?: never
          waiter_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'orders_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'orders_cash_session_id_fkey'
            columns: ['cash_session_id']
            isOneToOne: false
            referencedRelation: 'cash_register_sessions'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'orders_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'orders_customer_id_fkey'
            columns: ['customer_id']
            isOneToOne: false
            referencedRelation: 'customers'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'orders_driver_id_fkey'
            columns: ['company_id', 'driver_id']
            isOneToOne: false
            referencedRelation: 'profiles'
            referencedColumns: ['company_id', 'user_id']
          },
          {
            foreignKeyName: 'orders_table_id_table_branch_id_fkey'
            columns: ['table_id', 'table_branch_id']
            isOneToOne: false
            referencedRelation: 'restaurant_tables'
            referencedColumns: ['id', 'branch_id']
          },
        ]
      }
      pagos_de_pedidos: {
        Row: {
          branch_id: string
          cash_session_id: string | null
          cobrado: number | null
          company_id: string
          created_at: string
          dividido: boolean | null
          id: string
          metodo: string
          order_id: string
          paid_at: string | null
          propina: number | null
          venta: number | null
        }
        Insert: {
          branch_id?: never
          cash_session_id?: never
          cobrado?: never
          company_id?: never
          created_at?: never
          dividido?: never
          id?: never
          metodo?: never
          order_id?: never
          paid_at?: never
          propina?: never
          venta?: never
        }
        Update: {
          branch_id?: never
          cash_session_id?: never
          cobrado?: never
          company_id?: never
          created_at?: never
          dividido?: never
          id?: never
          metodo?: never
          order_id?: never
          paid_at?: never
          propina?: never
          venta?: never
        }
        Relationships: []
      }
      pagos_fijos: {
        Row: {
          branch_id: string
          company_id: string
          concepto: string
          created_at: string
          fecha: string
          fixed_expense_id: string | null
          id: string
          monto: number
        }
        Insert: {
          branch_id: string
          company_id?: string
          concepto: string
          created_at?: string
          fecha: string
          fixed_expense_id?: string | null
          id?: string
          monto: number
        }
        Update: {
          branch_id?: never
          company_id?: never
          concepto?: never
          created_at?: never
          fecha?: never
          fixed_expense_id?: never
          id?: never
          monto?: never
        }
        Relationships: [
          {
            foreignKeyName: 'pagos_fijos_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'pagos_fijos_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'pagos_fijos_fixed_expense_id_fkey'
            columns: ['branch_id', 'fixed_expense_id']
            isOneToOne: false
            referencedRelation: 'fixed_expenses'
            referencedColumns: ['branch_id', 'id']
          },
        ]
      }
      pagos_nomina: {
        Row: {
          branch_id: string
          company_id: string
          created_at: string
          empleado: string
          fecha: string
          id: string
          monto: number
          payroll_id: string | null
        }
        Insert: {
          branch_id: string
          company_id?: string
          created_at?: string
          empleado: string
          fecha: string
          id?: string
          monto: number
          payroll_id?: string | null
        }
        Update: {
          branch_id?: never
          company_id?: never
          created_at?: never
          empleado?: never
          fecha?: never
          id?: never
          monto?: never
          payroll_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'pagos_nomina_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'pagos_nomina_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'pagos_nomina_payroll_id_fkey'
            columns: ['branch_id', 'payroll_id']
            isOneToOne: false
            referencedRelation: 'payroll'
            referencedColumns: ['branch_id', 'id']
          },
        ]
      }
      pagos_web: {
        Row: {
          company_id: string
          created_at: string
          customer_id: string | null
          funciones: string | null
          monto: number
          order_id: string | null
          p: string
          pagado_at: string | null
          revisado_at: string | null
          saldo: number
          sesion_pago: string | null
          solicitud: Json
          solicitud_huella: string
          solicitud_key: string
          vence_at: string
        }
        Insert: {
          company_id?: never
          created_at?: never
          customer_id?: never
          funciones?: never
          monto?: never
          order_id?: never
          p?: never
          pagado_at?: never
          revisado_at?: never
          saldo?: never
          sesion_pago?: never
          solicitud?: never
          solicitud_huella?: never
          solicitud_key?: never
          vence_at?: never
        }
        Update: {
          company_id?: never
          created_at?: never
          customer_id?: never
          funciones?: never
          monto?: never
          order_id?: never
          p?: never
          pagado_at?: never
          revisado_at?: never
          saldo?: never
          sesion_pago?: never
          solicitud?: never
          solicitud_huella?: never
          solicitud_key?: never
          vence_at?: never
        }
        Relationships: [
          {
            foreignKeyName: 'pagos_web_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'pagos_web_customer_id_fkey'
            columns: ['customer_id']
            isOneToOne: false
            referencedRelation: 'customers'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'pagos_web_order_id_fkey'
            columns: ['order_id']
            isOneToOne: false
            referencedRelation: 'orders'
            referencedColumns: ['id']
          },
        ]
      }
      pantallas_cocina: {
        Row: {
          created_at: string
          direccion: string | null
          user_id: string
        }
        Insert: {
          created_at?: never
          direccion?: never
          user_id?: never
        }
        Update: {
          created_at?: never
          direccion?: never
          user_id?: never
        }
        Relationships: []
      }
      payroll: {
        Row: {
          branch_id: string
          company_id: string
          created_at: string
          id: string
          is_active: boolean
          notes: string | null
          payment_frequency: string
          rest_day: 'monday' | 'tuesday' | 'wednesday' | 'thursday' | 'friday' | 'saturday' | 'sunday' | null
          salary: number
          user_id: string
        }
        Insert: {
          branch_id: string
          company_id?: string
          created_at?: string
          id?: string
          is_active?: boolean
          notes?: string | null
          payment_frequency?: string
          rest_day?: 'monday' | 'tuesday' | 'wednesday' | 'thursday' | 'friday' | 'saturday' | 'sunday' | null
          salary: number
          user_id: string
        }
        Update: {
          branch_id?: string
          company_id?: string
          created_at?: string
          id?: string
          is_active?: boolean
          notes?: string | null
          payment_frequency?: string
          rest_day?: 'monday' | 'tuesday' | 'wednesday' | 'thursday' | 'friday' | 'saturday' | 'sunday' | null
          salary?: number
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: 'payroll_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'payroll_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      platform_admins: {
        Row: {
          created_at: string
          user_id: string
        }
        Insert: {
          created_at?: never
          user_id?: never
        }
        Update: {
          created_at?: never
          user_id?: never
        }
        Relationships: []
      }
      platform_audit: {
        Row: {
          action: string
          actor_email: string | null
          company_id: string | null
          created_at: string
          details: Json | null
          id: string
          target: string | null
        }
        Insert: {
          action?: never
          actor_email?: never
          company_id?: never
          created_at?: never
          details?: never
          id?: never
          target?: never
        }
        Update: {
          action?: never
          actor_email?: never
          company_id?: never
          created_at?: never
          details?: never
          id?: never
          target?: never
        }
        Relationships: [
          {
            foreignKeyName: 'platform_audit_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      product_armado: {
        Row: {
          cantidad: number
          category_id: string
          company_id: string
          id: string
          nombre: string
          orden: number
          product_id: string
          productos: string[] | null
        }
        Insert: {
          cantidad?: never
          category_id?: never
          company_id?: never
          id?: never
          nombre?: never
          orden?: never
          product_id?: never
          productos?: never
        }
        Update: {
          cantidad?: never
          category_id?: never
          company_id?: never
          id?: never
          nombre?: never
          orden?: never
          product_id?: never
          productos?: never
        }
        Relationships: [
          {
            foreignKeyName: 'product_armado_category_id_fkey'
            columns: ['company_id', 'category_id']
            isOneToOne: false
            referencedRelation: 'categories'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'product_armado_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'product_armado_product_id_fkey'
            columns: ['company_id', 'product_id']
            isOneToOne: false
            referencedRelation: 'products'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      product_promotions: {
        Row: {
          company_id: string
          product_id: string
          promotion_id: string
        }
        Insert: {
          company_id?: string
          product_id: string
          promotion_id: string
        }
        Update: {
          company_id?: never
          product_id?: never
          promotion_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'product_promotions_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'product_promotions_product_id_fkey'
            columns: ['company_id', 'product_id']
            isOneToOne: false
            referencedRelation: 'products'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'product_promotions_promotion_id_fkey'
            columns: ['company_id', 'promotion_id']
            isOneToOne: false
            referencedRelation: 'promotions'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      product_proteins: {
        Row: {
          company_id: string
          id: string
          is_active: boolean
          name: string
          price: number
          product_id: string
          sort_order: number
        }
        Insert: {
          company_id?: string
          id?: string
          is_active?: boolean
          name: string
          price: number
          product_id: string
          sort_order?: number
        }
        Update: {
          company_id?: string
          id?: string
          is_active?: boolean
          name?: string
          price?: number
          product_id?: string
          sort_order?: number
        }
        Relationships: [
          {
            foreignKeyName: 'product_proteins_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'product_proteins_product_id_fkey'
            columns: ['company_id', 'product_id']
            isOneToOne: false
            referencedRelation: 'products'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      product_recipes: {
        Row: {
          company_id: string
          id: string
          ingredient_id: string
          notes: string | null
          orden: number
          product_id: string
          quantity: number
        }
        Insert: {
          company_id?: string
          id?: string
          ingredient_id: string
          notes?: string | null
          orden?: never
          product_id: string
          quantity: number
        }
        Update: {
          company_id?: string
          id?: string
          ingredient_id?: string
          notes?: string | null
          orden?: never
          product_id?: string
          quantity?: number
        }
        Relationships: [
          {
            foreignKeyName: 'product_recipes_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'product_recipes_ingredient_id_fkey'
            columns: ['company_id', 'ingredient_id']
            isOneToOne: false
            referencedRelation: 'ingredients'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'product_recipes_product_id_fkey'
            columns: ['company_id', 'product_id']
            isOneToOne: false
            referencedRelation: 'products'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      products: {
        Row: {
          areas_extra: string[] | null
          available: boolean
          category_id: string
          company_id: string
          description: string | null
          etiqueta: string | null
          id: string
          image_url: string | null
          internal_only: boolean
          is_featured: boolean
          name: string
          no_disponible_en: string[]
          no_va_a_cocina: boolean
          participates_in_promos: boolean
          price: number
          price_before: number | null
          slug: string | null
          work_area_id: string | null
        }
        Insert: {
          areas_extra?: string[] | null
          available?: boolean
          category_id: string
          company_id?: string
          description?: string | null
          etiqueta?: string | null
          id?: string
          image_url?: string | null
          internal_only?: boolean
          is_featured?: boolean
          name: string
          no_disponible_en?: string[]
          no_va_a_cocina?: boolean
          participates_in_promos?: boolean
          price: number
          price_before?: number | null
          slug?: string | null
          work_area_id?: string | null
        }
        Update: {
          areas_extra?: string[] | null
          available?: boolean
          category_id?: string
          company_id?: string
          description?: string | null
          etiqueta?: string | null
          id?: string
          image_url?: string | null
          internal_only?: boolean
          is_featured?: boolean
          name?: string
          no_disponible_en?: string[]
          no_va_a_cocina?: boolean
          participates_in_promos?: boolean
          price?: number
          price_before?: number | null
          slug?: string | null
          work_area_id?: string | null
        }
        Relationships: [
          {
            foreignKeyName: 'products_category_id_fkey'
            columns: ['company_id', 'category_id']
            isOneToOne: false
            referencedRelation: 'categories'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'products_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'products_work_area_id_fkey'
            columns: ['work_area_id']
            isOneToOne: false
            referencedRelation: 'work_areas'
            referencedColumns: ['id']
          },
        ]
      }
      profiles: {
        Row: {
          avatar_url: string | null
          bio: string | null
          company_id: string | null
          created_at: string
          email: string | null
          full_name: string | null
          id: string
          phone: string | null
          updated_at: string | null
          user_id: string
        }
        Insert: {
          avatar_url?: never
          bio?: never
          company_id?: never
          created_at?: never
          email?: never
          full_name?: never
          id?: never
          phone?: never
          updated_at?: never
          user_id?: never
        }
        Update: {
          avatar_url?: string | null
          bio?: string | null
          company_id?: never
          created_at?: never
          email?: never
          full_name?: string | null
          id?: never
          phone?: string | null
          updated_at?: string | null
          user_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'profiles_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      promotion_items: {
        Row: {
          category_id: string | null
          company_id: string
          id: number
          item_label: string
          must_be_participant: boolean
          product_id: string | null
          promotion_id: string
          quantity: number
        }
        Insert: {
          category_id?: string | null
          company_id?: string
          id?: never
          item_label?: string
          must_be_participant?: boolean
          product_id?: string | null
          promotion_id: string
          quantity?: number
        }
        Update: {
          category_id?: string | null
          company_id?: string
          id?: never
          item_label?: string
          must_be_participant?: boolean
          product_id?: string | null
          promotion_id?: string
          quantity?: number
        }
        Relationships: [
          {
            foreignKeyName: 'promotion_items_category_id_fkey'
            columns: ['company_id', 'category_id']
            isOneToOne: false
            referencedRelation: 'categories'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'promotion_items_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'promotion_items_product_id_fkey'
            columns: ['company_id', 'product_id']
            isOneToOne: false
            referencedRelation: 'products'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'promotion_items_promotion_id_fkey'
            columns: ['company_id', 'promotion_id']
            isOneToOne: false
            referencedRelation: 'promotions'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      promotions: {
        Row: {
          company_id: string
          created_at: string
          description: string | null
          id: string
          is_active: boolean
          name: string
          price: number
          promotion_type: 'fixed_price' | 'discount_cheapest'
          valid_days: string[]
          valid_delivery: boolean
          valid_dine_in: boolean
          valid_from_time: string | null
          valid_pickup: boolean
          valid_until_time: string | null
        }
        Insert: {
          company_id?: string
          created_at?: string
          description?: string | null
          id?: string
          is_active?: boolean
          name: string
          price?: number
          promotion_type?: 'fixed_price' | 'discount_cheapest'
          valid_days?: string[]
          valid_delivery?: boolean
          valid_dine_in?: boolean
          valid_from_time?: string | null
          valid_pickup?: boolean
          valid_until_time?: string | null
        }
        Update: {
          company_id?: string
          created_at?: string
          description?: string | null
          id?: string
          is_active?: boolean
          name?: string
          price?: number
          promotion_type?: 'fixed_price' | 'discount_cheapest'
          valid_days?: string[]
          valid_delivery?: boolean
          valid_dine_in?: boolean
          valid_from_time?: string | null
          valid_pickup?: boolean
          valid_until_time?: string | null
        }
        Relationships: [
          {
            foreignKeyName: 'promotions_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      push_campaigns: {
        Row: {
          avance: string
          body: string
          branch_id: string | null
          company_id: string
          created_at: string
          id: string
          sent_count: number
          target: 'all' | 'branch'
          title: string
        }
        Insert: {
          avance?: never
          body?: never
          branch_id?: never
          company_id?: never
          created_at?: never
          id?: never
          sent_count?: never
          target?: never
          title?: never
        }
        Update: {
          avance?: never
          body?: never
          branch_id?: never
          company_id?: never
          created_at?: never
          id?: never
          sent_count?: never
          target?: never
          title?: never
        }
        Relationships: [
          {
            foreignKeyName: 'push_campaigns_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'push_campaigns_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      repair_ticket_updates: {
        Row: {
          branch_id: string
          created_at: string
          id: string
          message: string
          new_status: string | null
          old_status: string | null
          ticket_id: string
          user_id: string
        }
        Insert: {
          branch_id: string
          created_at?: never
          id?: string
          message: string
          new_status?: string | null
          old_status?: string | null
          ticket_id: string
          user_id?: string
        }
        Update: {
          branch_id?: never
          created_at?: never
          id?: never
          message?: never
          new_status?: never
          old_status?: never
          ticket_id?: never
          user_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'repair_ticket_updates_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'repair_ticket_updates_ticket_id_fkey'
            columns: ['ticket_id']
            isOneToOne: false
            referencedRelation: 'repair_tickets'
            referencedColumns: ['id']
          },
        ]
      }
      repair_tickets: {
        Row: {
          area_id: string | null
          assigned_at: string | null
          assigned_to: string | null
          branch_id: string
          company_id: string
          created_at: string
          created_by: string
          description: string
          due_date: string | null
          id: string
          priority: 'low' | 'medium' | 'high' | 'critical'
          requires_evidence: boolean
          resolution_time_hours: number
          resolved_at: string | null
          resolved_by: string | null
          status: 'open' | 'assigned' | 'in_progress' | 'resolved' | 'closed' | 'escalated'
          ticket_number: number
          title: string
        }
        Insert: {
          area_id?: string | null
          assigned_at?: string | null
          assigned_to?: string | null
          branch_id: string
          company_id?: never
          created_at?: never
          created_by?: string
          description: string
          due_date?: string | null
          id?: string
          priority?: 'low' | 'medium' | 'high' | 'critical'
          requires_evidence?: boolean
          resolution_time_hours?: number
          resolved_at?: never
          resolved_by?: never
          status?: 'open' | 'assigned' | 'in_progress' | 'resolved' | 'closed' | 'escalated'
          ticket_number?: never
          title: string
        }
        Update: {
          area_id?: never
          assigned_at?: never
          assigned_to?: never
          branch_id?: never
          company_id?: never
          created_at?: never
          created_by?: never
          description?: never
          due_date?: never
          id?: never
          priority?: never
          requires_evidence?: never
          resolution_time_hours?: never
          resolved_at?: string | null
          resolved_by?: string | null
          status?: 'open' | 'assigned' | 'in_progress' | 'resolved' | 'closed' | 'escalated'
          ticket_number?: never
          title?: never
        }
        Relationships: [
          {
            foreignKeyName: 'repair_tickets_area_id_fkey'
            columns: ['area_id']
            isOneToOne: false
            referencedRelation: 'checklist_areas'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'repair_tickets_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'repair_tickets_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      reparto_config: {
        Row: {
          aguinaldo_dias: number
          branch_id: string
          company_id: string
          isr_pct: number
          iva_pct: number
          reserva_fija: number
          updated_at: string
        }
        Insert: {
          aguinaldo_dias?: number
          branch_id: string
          company_id?: string
          isr_pct?: number
          iva_pct?: number
          reserva_fija?: number
          updated_at?: string
        }
        Update: {
          aguinaldo_dias?: number
          branch_id?: string
          company_id?: string
          isr_pct?: number
          iva_pct?: number
          reserva_fija?: number
          updated_at?: string
        }
        Relationships: [
          {
            foreignKeyName: 'reparto_config_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: true
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'reparto_config_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      reparto_socios: {
        Row: {
          branch_id: string
          company_id: string
          created_at: string
          id: string
          nombre: string
          porcentaje: number
        }
        Insert: {
          branch_id: string
          company_id?: string
          created_at?: string
          id?: string
          nombre: string
          porcentaje: number
        }
        Update: {
          branch_id?: never
          company_id?: never
          created_at?: never
          id?: never
          nombre?: never
          porcentaje?: never
        }
        Relationships: [
          {
            foreignKeyName: 'reparto_socios_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'reparto_socios_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      repartos_mes: {
        Row: {
          branch_id: string
          company_id: string
          datos: Json
          mes: string
          registrado_at: string
        }
        Insert: {
          branch_id: string
          company_id?: string
          datos: Json
          mes: string
          registrado_at?: string
        }
        Update: {
          branch_id?: never
          company_id?: never
          datos?: never
          mes?: never
          registrado_at?: never
        }
        Relationships: [
          {
            foreignKeyName: 'repartos_mes_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'repartos_mes_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      resenas_google: {
        Row: {
          company_id: string
          leidas_en: string
          place_id: string
          respuesta: Json
        }
        Insert: {
          company_id?: never
          leidas_en?: never
          place_id?: never
          respuesta?: never
        }
        Update: {
          company_id?: never
          leidas_en?: never
          place_id?: never
          respuesta?: never
        }
        Relationships: [
          {
            foreignKeyName: 'resenas_google_company_id_fkey'
            columns: ['company_id']
            isOneToOne: true
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      restaurant_tables: {
        Row: {
          branch_id: string
          capacity: number
          floor_plan_area_id: string | null
          id: string
          position_x: number | null
          position_y: number | null
          status: 'libre' | 'ocupada'
          table_number: number
        }
        Insert: {
          branch_id: string
          capacity?: number
          floor_plan_area_id?: string | null
          id?: string
          position_x?: number | null
          position_y?: number | null
          status?: 'libre' | 'ocupada'
          table_number: number
        }
        Update: {
          branch_id?: never
          capacity?: number
          floor_plan_area_id?: string | null
          id?: never
          position_x?: number | null
          position_y?: number | null
          status?: 'libre' | 'ocupada'
          table_number?: number
        }
        Relationships: [
          {
            foreignKeyName: 'restaurant_tables_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'restaurant_tables_floor_plan_area_id_fkey'
            columns: ['floor_plan_area_id', 'branch_id']
            isOneToOne: false
            referencedRelation: 'floor_plan_areas'
            referencedColumns: ['id', 'branch_id']
          },
        ]
      }
      saldos_movimientos: {
        Row: {
          branch_id: string
          company_id: string
          concepto: string | null
          created_at: string
          cuenta: 'banco' | 'efectivo'
          de_caja: boolean
          fecha: string
          grupo: string | null
          id: string
          monto: number
          tipo: 'deposito' | 'retiro' | 'propinas' | 'socio' | 'aportacion' | 'otro' | 'conteo'
        }
        Insert: {
          branch_id: string
          company_id?: string
          concepto?: string | null
          created_at?: string
          cuenta: 'banco' | 'efectivo'
          de_caja?: boolean
          fecha: string
          grupo?: string | null
          id?: string
          monto: number
          tipo: 'deposito' | 'retiro' | 'propinas' | 'socio' | 'aportacion' | 'otro' | 'conteo'
        }
        Update: {
          branch_id?: never
          company_id?: never
          concepto?: never
          created_at?: never
          cuenta?: never
          de_caja?: never
          fecha?: never
          grupo?: never
          id?: never
          monto?: never
          tipo?: never
        }
        Relationships: [
          {
            foreignKeyName: 'saldos_movimientos_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'saldos_movimientos_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      site_events: {
        Row: {
          company_id: string
          created_at: string
          device: 'movil' | 'escritorio' | null
          event: 'page_view' | 'view_item' | 'add_to_cart' | 'begin_checkout' | 'purchase' | 'sign_up'
          id: string
          order_id: string | null
          path: string | null
          product_id: string | null
          referrer: string | null
          session_id: string
          utm_campaign: string | null
          utm_source: string | null
          value: number | null
          visitor_id: string
        }
        Insert: {
          company_id: string
          created_at?: never
          device?: 'movil' | 'escritorio' | null
          event: 'page_view' | 'view_item' | 'add_to_cart' | 'begin_checkout' | 'purchase' | 'sign_up'
          id?: never
          order_id?: string | null
          path?: string | null
          product_id?: string | null
          referrer?: string | null
          session_id: string
          utm_campaign?: string | null
          utm_source?: string | null
          value?: number | null
          visitor_id: string
        }
        Update: {
          company_id?: never
          created_at?: never
          device?: never
          event?: never
          id?: never
          order_id?: never
          path?: never
          product_id?: never
          referrer?: never
          session_id?: never
          utm_campaign?: never
          utm_source?: never
          value?: never
          visitor_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'site_events_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      sitio_editor_borradores: {
        Row: {
          company_id: string
          sitio: Json | null
          updated_at: string
        }
        Insert: {
          company_id?: never
          sitio?: never
          updated_at?: never
        }
        Update: {
          company_id?: never
          sitio?: never
          updated_at?: never
        }
        Relationships: [
          {
            foreignKeyName: 'sitio_editor_borradores_company_id_fkey'
            columns: ['company_id']
            isOneToOne: true
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      sitio_ia_borradores: {
        Row: {
          archivos: Json
          company_id: string
          creado_por: string | null
          created_at: string
          entradas: Json
          error: string | null
          estado: 'subiendo' | 'generando' | 'error' | 'listo' | 'publicado'
          etapas: Json | null
          id: string
          resultado: Json | null
          updated_at: string
          visto: Json | null
        }
        Insert: {
          archivos?: Json
          company_id?: never
          creado_por?: string | null
          created_at?: never
          entradas?: Json
          error?: never
          estado?: 'subiendo' | 'generando' | 'error' | 'listo' | 'publicado'
          etapas?: never
          id?: never
          resultado?: never
          updated_at?: never
          visto?: never
        }
        Update: {
          archivos?: Json
          company_id?: never
          creado_por?: never
          created_at?: never
          entradas?: Json
          error?: never
          estado?: 'subiendo' | 'generando' | 'error' | 'listo' | 'publicado'
          etapas?: never
          id?: never
          resultado?: Json | null
          updated_at?: never
          visto?: never
        }
        Relationships: [
          {
            foreignKeyName: 'sitio_ia_borradores_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      sitio_ia_uso: {
        Row: {
          borrador_id: string | null
          company_id: string
          created_at: string
          id: string
          tipo: 'completa' | 'seccion'
        }
        Insert: {
          borrador_id?: never
          company_id?: never
          created_at?: never
          id?: never
          tipo?: never
        }
        Update: {
          borrador_id?: never
          company_id?: never
          created_at?: never
          id?: never
          tipo?: never
        }
        Relationships: [
          {
            foreignKeyName: 'sitio_ia_uso_borrador_id_fkey'
            columns: ['borrador_id']
            isOneToOne: false
            referencedRelation: 'sitio_ia_borradores'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'sitio_ia_uso_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      sitio_versiones: {
        Row: {
          company_id: string
          created_at: string
          id: string
          origen: 'editor' | 'ia' | 'borrador'
          sitio: Json
        }
        Insert: {
          company_id?: never
          created_at?: never
          id?: never
          origen?: never
          sitio?: never
        }
        Update: {
          company_id?: never
          created_at?: never
          id?: never
          origen?: never
          sitio?: never
        }
        Relationships: [
          {
            foreignKeyName: 'sitio_versiones_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      stock_movements: {
        Row: {
          branch_id: string
          company_id: string
          created_at: string
          id: string
          ingredient_id: string
          movement_type: 'entrada' | 'salida' | 'ajuste' | 'conversion' | 'produccion' | 'venta'
          new_stock: number
          notes: string | null
          order_id: string | null
          previous_stock: number
          quantity: number
          quien: string | null
        }
        Insert: {
          branch_id?: never
          company_id?: never
          created_at?: never
          id?: never
          ingredient_id?: never
          movement_type?: never
          new_stock?: never
          notes?: never
          order_id?: never
          previous_stock?: never
          quantity?: never
          quien?: never
        }
        Update: {
          branch_id?: never
          company_id?: never
          created_at?: never
          id?: never
          ingredient_id?: never
          movement_type?: never
          new_stock?: never
          notes?: never
          order_id?: never
          previous_stock?: never
          quantity?: never
          quien?: never
        }
        Relationships: [
          {
            foreignKeyName: 'stock_movements_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'stock_movements_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'stock_movements_ingredient_id_fkey'
            columns: ['company_id', 'ingredient_id']
            isOneToOne: false
            referencedRelation: 'ingredients'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      suppliers: {
        Row: {
          address: string | null
          company_id: string
          contact_name: string | null
          contact_phone: string | null
          email: string | null
          id: string
          name: string
          notes: string | null
        }
        Insert: {
          address?: string | null
          company_id?: string
          contact_name?: string | null
          contact_phone?: string | null
          email?: string | null
          id?: string
          name: string
          notes?: string | null
        }
        Update: {
          address?: string | null
          company_id?: string
          contact_name?: string | null
          contact_phone?: string | null
          email?: string | null
          id?: string
          name?: string
          notes?: string | null
        }
        Relationships: [
          {
            foreignKeyName: 'suppliers_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      time_clock_entries: {
        Row: {
          branch_id: string
          clock_in: string
          clock_out: string | null
          corregido_por: string | null
          id: string
          user_id: string
        }
        Insert: {
          branch_id?: never
          clock_in?: never
          clock_out?: never
          corregido_por?: never
          id?: never
          user_id?: never
        }
        Update: {
          branch_id?: never
          clock_in?: never
          clock_out?: never
          corregido_por?: never
          id?: never
          user_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'time_clock_entries_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
        ]
      }
      traspaso_items: {
        Row: {
          cantidad_enviada: number
          cantidad_recibida: number | null
          company_id: string
          costo_unitario: number
          id: number
          ingredient_id: string
          traspaso_id: string
        }
        Insert: {
          cantidad_enviada?: never
          cantidad_recibida?: never
          company_id?: never
          costo_unitario?: never
          id?: never
          ingredient_id?: never
          traspaso_id?: never
        }
        Update: {
          cantidad_enviada?: never
          cantidad_recibida?: never
          company_id?: never
          costo_unitario?: never
          id?: never
          ingredient_id?: never
          traspaso_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'traspaso_items_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'traspaso_items_ingredient_id_fkey'
            columns: ['company_id', 'ingredient_id']
            isOneToOne: false
            referencedRelation: 'ingredients'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'traspaso_items_traspaso_id_fkey'
            columns: ['company_id', 'traspaso_id']
            isOneToOne: false
            referencedRelation: 'traspasos'
            referencedColumns: ['company_id', 'id']
          },
        ]
      }
      traspasos: {
        Row: {
          bodega_id: string
          branch_id: string
          company_id: string
          enviado_at: string
          estado: 'enviado' | 'recibido' | 'cancelado'
          folio: number
          id: string
          notas: string | null
          notas_recepcion: string | null
          recibido_at: string | null
        }
        Insert: {
          bodega_id?: never
          branch_id?: never
          company_id?: never
          enviado_at?: never
          estado?: never
          folio?: never
          id?: never
          notas?: never
          notas_recepcion?: never
          recibido_at?: never
        }
        Update: {
          bodega_id?: never
          branch_id?: never
          company_id?: never
          enviado_at?: never
          estado?: never
          folio?: never
          id?: never
          notas?: never
          notas_recepcion?: never
          recibido_at?: never
        }
        Relationships: [
          {
            foreignKeyName: 'traspasos_bodega_id_fkey'
            columns: ['company_id', 'bodega_id']
            isOneToOne: false
            referencedRelation: 'bodegas'
            referencedColumns: ['company_id', 'id']
          },
          {
            foreignKeyName: 'traspasos_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'traspasos_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      user_branches: {
        Row: {
          branch_id: string
          user_id: string
        }
        Insert: {
          branch_id: string
          user_id: string
        }
        Update: {
          branch_id?: never
          user_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'user_branches_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
        ]
      }
      user_roles: {
        Row: {
          company_id: string
          role: 'admin' | 'co_admin' | 'encargado' | 'cajero' | 'mesero' | 'cocinero' | 'repartidor' | 'call_center' | 'inversionista' | 'sin_rol'
          user_id: string
        }
        Insert: {
          company_id?: never
          role?: never
          user_id?: never
        }
        Update: {
          company_id?: never
          role?: never
          user_id?: never
        }
        Relationships: [
          {
            foreignKeyName: 'user_roles_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      user_view_preferences: {
        Row: {
          updated_at: string
          user_id: string
          view_mode: 'list' | 'floorplan'
        }
        Insert: {
          updated_at?: string
          user_id?: string
          view_mode: 'list' | 'floorplan'
        }
        Update: {
          updated_at?: string
          user_id?: string
          view_mode?: 'list' | 'floorplan'
        }
        Relationships: []
      }
      verificaciones_telefono: {
        Row: {
          anteriores: string[]
          codigo: string
          company_id: string
          enviado_at: string
          intentos: number
          telefono: string
          vence_at: string
        }
        Insert: {
          anteriores?: never
          codigo?: never
          company_id?: never
          enviado_at?: never
          intentos?: never
          telefono?: never
          vence_at?: never
        }
        Update: {
          anteriores?: never
          codigo?: never
          company_id?: never
          enviado_at?: never
          intentos?: never
          telefono?: never
          vence_at?: never
        }
        Relationships: [
          {
            foreignKeyName: 'verificaciones_telefono_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
        ]
      }
      voided_order_items: {
        Row: {
          company_id: string
          id: string
          op_id: string | null
          order_id: string
          product_name: string
          quantity: number
          quien: string | null
          subtotal: number
          unit_price: number
          void_reason: string
          voided_at: string
        }
        Insert: {
          company_id?: never
          id?: never
          op_id?: never
          order_id?: never
          product_name?: never
          quantity?: never
          quien?: never
          subtotal?: never
          unit_price?: never
          void_reason?: never
          voided_at?: never
        }
        Update: {
          company_id?: never
          id?: never
          op_id?: never
          order_id?: never
          product_name?: never
          quantity?: never
          quien?: never
          subtotal?: never
          unit_price?: never
          void_reason?: never
          voided_at?: never
        }
        Relationships: [
          {
            foreignKeyName: 'voided_order_items_company_id_fkey'
            columns: ['company_id']
            isOneToOne: false
            referencedRelation: 'companies'
            referencedColumns: ['id']
          },
          {
            foreignKeyName: 'voided_order_items_order_id_fkey'
            columns: ['order_id']
            isOneToOne: false
            referencedRelation: 'orders'
            referencedColumns: ['id']
          },
        ]
      }
      work_areas: {
        Row: {
          branch_id: string
          created_at: string
          id: string
          impresora_ancho_mm: number | null
          impresora_host: string | null
          impresora_nombre: string | null
          impresora_puerto: number | null
          impresora_tipo: 'red' | 'local' | null
          is_active: boolean
          name: string
          pin_code: string
        }
        Insert: {
          branch_id: string
          created_at?: never
          id?: string
          impresora_ancho_mm?: never
          impresora_host?: never
          impresora_nombre?: never
          impresora_puerto?: never
          impresora_tipo?: never
          is_active?: boolean
          name: string
          pin_code: string
        }
        Update: {
          branch_id?: never
          created_at?: never
          id?: never
          impresora_ancho_mm?: never
          impresora_host?: never
          impresora_nombre?: never
          impresora_puerto?: never
          impresora_tipo?: never
          is_active?: boolean
          name?: string
          pin_code?: string
        }
        Relationships: [
          {
            foreignKeyName: 'work_areas_branch_id_fkey'
            columns: ['branch_id']
            isOneToOne: false
            referencedRelation: 'branches'
            referencedColumns: ['id']
          },
        ]
      }
    }
    Views: { [_ in never]: never }
    Functions: {
      abrir_caja: {
        Args: { p_session_id: string; p_branch: string; p_fondo: number; p_opened_at: string }
        Returns: string
      }
      alta_abrir: {
        Args: { p_usuario: string; p_slug: string; p_nombre: string; p_dueno: string; p_telefono: string; p_ciudad: string; p_pais: string; p_equivocada?: string | null }
        Returns: Json
      }
      alta_deshacer: {
        Args: { p_usuario: string }
        Returns: undefined
      }
      alta_permitir: {
        Args: { p_slug: string; p_origen: string; p_visitante: string }
        Returns: string
      }
      alta_revisar: {
        Args: { p_slug: string; p_nombre: string; p_pais: string; p_correos: string[] }
        Returns: Json
      }
      alta_sin_confirmar: {
        Args: { p_correo: string }
        Returns: string
      }
      alta_soltar: {
        Args: { p_usuario: string }
        Returns: undefined
      }
      anotar_devolucion: {
        Args: { p_company: string; p_id: string; p_estado?: string | null }
        Returns: undefined
      }
      anotar_sesion_de_pago: {
        Args: { p_p: string; p_sesion: string; p_funciones?: string | null }
        Returns: string
      }
      api_cliente: {
        Args: { p_company: string; p_datos: Json }
        Returns: { customer_id: Json; es_nuevo: Json } | null
      }
      api_generar_llave: {
        Args: { p_company: string; p_alcances: string[] }
        Returns: { key: Json; integration: Json } | null
      }
      api_menu: {
        Args: { p_company: string; p_datos: Json }
        Returns: { sucursales: Json; platillos: Json } | null
      }
      api_pedido: {
        Args: { p_company: string; p_datos: Json }
        Returns: Json
      }
      api_probar_llave: {
        Args: { p_slug: string; p_llave: string; p_alcance: string; p_direccion: string }
        Returns: { abre: Json; empresa: Json | undefined } | null
      }
      api_puntos: {
        Args: { p_company: string; p_datos: Json }
        Returns: Json
      }
      api_revocar_llave: {
        Args: { p_company: string }
        Returns: { integration: Json } | null
      }
      api_ventas: {
        Args: { p_company: string; p_datos: Json }
        Returns: { dias: Json; horas: Json; metodos: Json; canales: Json; desde: Json; hasta: Json; sucursales: Json } | null
      }
      aplicar_partida_gasto: {
        Args: { p_company: string; p_item: string; p_qty: number; p_ingredient?: string | null; p_nuevo_nombre?: string | null; p_nueva_unidad?: string | null }
        Returns: Json
      }
      apply_stock_movement: {
        Args: { p_branch_id: string; p_ingredient_id: string; p_delta: number; p_type: string; p_notes?: string | null; p_clave?: string | null }
        Returns: undefined
      }
      aviso_de_listo: {
        Args: { p_order: string }
        Returns: { titulo: Json; texto: Json; ruta: Json; clave: Json; tokens: Json } | null
      }
      bodega_ajustar: {
        Args: { p_bodega: string; p_ingredient: string; p_tipo: string; p_cantidad: number; p_motivo: string; p_clave?: string | null; p_visto?: number | null }
        Returns: undefined
      }
      bodega_crear_traspaso: {
        Args: { p_bodega: string; p_branch: string; p_notas: string; p_items: Json; p_clave?: string | null }
        Returns: undefined
      }
      bodega_eliminar_compra: {
        Args: { p_bodega: string; p_compra: string }
        Returns: undefined
      }
      bodega_fijar_minimo: {
        Args: { p_bodega: string; p_ingredient: string; p_minimo: number }
        Returns: undefined
      }
      bodega_registrar_compra: {
        Args: { p_bodega: string; p_items: Json; p_actualizar_costo: boolean; p_supplier?: string | null; p_fecha?: string | null; p_factura?: string | null; p_notas?: string | null; p_clave?: string | null }
        Returns: undefined
      }
      caja_ligar_cliente: {
        Args: { p_order_ids: string[]; p_phone: string; p_name?: string | null; p_acepta?: boolean | null; p_club?: boolean | null; p_customer?: string | null; p_clave?: string | null }
        Returns: { club_ganado: Json; club_saldo: Json; club_inscrito: Json; nuevo: Json; visitas: Json } | null
      }
      cajas_sin_cajero: {
        Args: { p_branch: string }
        Returns: Database['public']['Tables']['cash_register_sessions']['Row'][]
        SetofOptions: { from: '*'; to: 'cash_register_sessions'; isOneToOne: false; isSetofReturn: true }
      }
      cambiar_areas_de_platillos: {
        Args: { p_platillos: string[]; p_quitar: string[]; p_poner: string[]; p_no_va?: boolean | null }
        Returns: Database['public']['Tables']['products']['Row'][]
        SetofOptions: { from: '*'; to: 'products'; isOneToOne: false; isSetofReturn: true }
      }
      cambiar_disponibilidad_sucursal: {
        Args: { p_product: string; p_branch: string; p_disponible: boolean }
        Returns: string[]
      }
      cambiar_pagina_de_sucursal: {
        Args: { p_branch: string; p_textos: Json }
        Returns: undefined
      }
      cancelar_pedido: {
        Args: { p_order_id: string; p_motivo: string; p_visto?: Json | null }
        Returns: undefined
      }
      carga_de_repartidores: {
        Args: { p_branch: string }
        Returns: { driver_id: string | null; entregas: number | null }[]
      }
      carta_de_promocion: {
        Args: { p_customer: string; p_correo: string; p_origen: string }
        Returns: { empresa: Json; nombre: Json; marca: Json; contacto: Json; sitio: Json } | null
      }
      carta_del_sitio: {
        Args: { p_company: string }
        Returns: { categorias: Json; platillos: Json; sucursales: Json; ofertas: Json; banners: Json } | null
      }
      cerrar_mes_sucursal: {
        Args: { p_branch: string; p_mes: string; p_cerrar: boolean }
        Returns: undefined
      }
      certificado_permitir: {
        Args: { p_host: string }
        Returns: boolean
      }
      check_void_pin: {
        Args: { p_pin?: string | null; p_branch?: string | null }
        Returns: boolean
      }
      cierres_de_sucursal: {
        Args: { p_branch: string }
        Returns: { cerrados: Json; reabiertos: Json } | null
      }
      cifras_de_clientes: {
        Args: { p_pestana: string; p_grupo: string }
        Returns: { pestanas: Json; grupos: Json; clientes: Json; pedidos: Json; gastado: Json } | null
      }
      cliente_baja: {
        Args: { p_company: string; p_customer: string }
        Returns: string
      }
      cliente_cambiar: {
        Args: { p_company: string; p_usuario: string; p_cambios: Json }
        Returns: undefined
      }
      cliente_cancelar: {
        Args: { p_company: string; p_usuario: string; p_order: string }
        Returns: { devuelto: Json; sesiones: Json } | null
      }
      cliente_club_codigo: {
        Args: { p_company: string; p_usuario: string }
        Returns: { codigo: Json; vence_en_min: Json } | null
      }
      cliente_club_cumple: {
        Args: { p_company: string; p_usuario: string; p_cumple: string }
        Returns: undefined
      }
      cliente_club_unirme: {
        Args: { p_company: string; p_usuario: string; p_cumple: string }
        Returns: undefined
      }
      cliente_direccion: {
        Args: { p_company: string; p_usuario: string; p_id: string; p_direccion: Json }
        Returns: { id: Json | undefined } | null
      }
      cliente_ficha: {
        Args: { p_company: string; p_usuario: string }
        Returns: { customer: Json; points: Json; club: Json; addresses: Json } | null
      }
      cliente_fuera_de_zona: {
        Args: { p_company: string; p_usuario: string; p_lat: number; p_lng: number; p_direccion: string; p_total: number }
        Returns: undefined
      }
      cliente_pedido: {
        Args: { p_company: string; p_usuario: string; p_order: string }
        Returns: { order: Json; delivery: Json } | null
      }
      cliente_pedidos: {
        Args: { p_company: string; p_usuario: string }
        Returns: Json
      }
      cliente_reunir: {
        Args: { p_customer: string }
        Returns: undefined
      }
      cliente_verificar_telefono: {
        Args: { p_company: string; p_usuario: string; p_token: string }
        Returns: undefined
      }
      clientela_periodo: {
        Args: { p_branches: string[]; p_desde: string; p_hasta: string }
        Returns: { clientes: Json; nuevos: Json; identificados: Json; pedidos_caja: Json; identificados_caja: Json; descuentos: Json; promociones: Json; clientes_antes: Json; sin_cobertura: Json; calificaciones: Json; calificacion: Json } | null
      }
      clientes_con_compras: {
        Args: { p_clientes: string[] }
        Returns: string[]
      }
      club_ajuste: {
        Args: { p_customer: string; p_monto: number; p_motivo: string; p_clave?: string | null }
        Returns: undefined
      }
      club_autorizar: {
        Args: { p_customer: string; p_monto: number; p_codigo: string }
        Returns: { monto: Json; autorizacion: Json } | null
      }
      club_buscar: {
        Args: { p_dato: string; p_customer?: string | null }
        Returns: { activo: Json; pct_base: Json; pct_dias: Json; dias_dobles: Json; bono_bienvenida: Json; bono_compra_min: Json; minimo_uso: Json; umbral_oro: Json; ventana_oro_dias: Json; cumple_multiplicador: Json; miembro: Json; codigo: Json; saldo: Json; puede_usar: Json; vence_at: Json; nivel: Json; gasto_ventana: Json; falta_oro: Json; pct_hoy: Json; cumple: Json; movimientos: Json; customer_id: Json; encontrado: Json; pide_tarjeta: Json; en_caja: Json; con_cuenta: Json; nombre: Json; telefono: Json } | null
      }
      club_codigo_por_sms: {
        Args: { p_customer: string }
        Returns: Json
      }
      club_estado: {
        Args: { p_company: string; p_customer: string }
        Returns: { activo: Json; pct_base: Json; pct_dias: Json; dias_dobles: Json; bono_bienvenida: Json; bono_compra_min: Json; minimo_uso: Json; umbral_oro: Json; ventana_oro_dias: Json; cumple_multiplicador: Json; miembro: Json; codigo: Json; saldo: Json; puede_usar: Json; vence_at: Json; nivel: Json; gasto_ventana: Json; falta_oro: Json; pct_hoy: Json; cumple: Json; movimientos: Json; en_caja: Json } | null
      }
      club_guardar_config: {
        Args: { p: Json }
        Returns: undefined
      }
      club_inscribir: {
        Args: { p_company: string; p_customer: string; p_origen: string }
        Returns: undefined
      }
      club_pedir_codigo: {
        Args: { p_customer: string }
        Returns: undefined
      }
      club_resumen: {
        Args: { p_desde: string; p_hasta: string; p_branch?: string | null }
        Returns: { activo: Json; miembros: Json; nuevos: Json; saldo_pendiente: Json; clientes_con_saldo: Json; entregado: Json; bonos: Json; usado: Json; vencido: Json; venta_total: Json; venta_miembros: Json; pedidos_miembros: Json; miembros_compraron: Json; clientes_no_miembros: Json; pedidos_no_miembros_identificados: Json } | null
      }
      club_sin_enviar: {
        Args: { p_company: string; p_telefono: string }
        Returns: undefined
      }
      cobrado_con_tarjeta: {
        Args: { p_branch: string }
        Returns: number
      }
      cobrar_cuenta: {
        Args: { p_order_ids: string[]; p_pagos: Json; p_session_id: string; p_clave: string; p_descuento?: number | null; p_descuento_tipo?: string | null; p_descuento_motivo?: string | null; p_propina?: number | null; p_club?: number | null; p_club_autorizacion?: string | null; p_paid_at?: string | null }
        Returns: { metodo: Json; cobrado: Json; pagos: Json; repetido: Json } | null
      }
      cobros_sin_registrar: {
        Args: { p_pedidos: string[] }
        Returns: { op_id: string | null; monto: number | null; cobro: string | null; ajeno: Json | null }[]
      }
      cocina_guardar_codigo: {
        Args: { p_company: string; p_branch: string; p_codigo: string }
        Returns: undefined
      }
      cocina_panel: {
        Args: { p_branch: string; p_fecha: string }
        Returns: { minutos_rojo: Json; comandas: Json; terminadas: Json; en_curso: Json; a_tiempo: Json; promedio_min: Json; por_hora: Json; areas: Json; tardadas: Json; abiertas: Json } | null
      }
      cocina_probar_codigo: {
        Args: { p_company: string; p_branch: string; p_codigo: string; p_direccion: string }
        Returns: { abre: Json } | null
      }
      cocina_registrar_pantalla: {
        Args: { p_user: string; p_branch: string; p_direccion: string }
        Returns: undefined
      }
      comanda_en_papel: {
        Args: { p_pedidos: string[] }
        Returns: boolean
      }
      comision_por_leer: {
        Args: { p_branch: string; p_desde: string; p_hasta: string }
        Returns: { dias: Json; desde: Json; hasta: Json; terminales: Json } | null
      }
      compra_por_avisar: {
        Args: { p_order: string }
        Returns: boolean
      }
      conciliacion_tarjeta: {
        Args: { p_desde: string; p_hasta: string }
        Returns: { ultima_sync: Json; cargos: Json; gastos_sin_cargo: Json } | null
      }
      conciliacion_terminal: {
        Args: { p_desde: string; p_hasta: string }
        Returns: { ultima_sync: Json; dias: Json; sin_pedido: Json; sin_cobro: Json; propinas: Json; conectada: Json; sin_sucursal: Json } | null
      }
      confirmar_comanda: {
        Args: { p_batch: string; p_area: string; p_device: string; p_ok: boolean; p_error: string }
        Returns: undefined
      }
      confirmar_pago_web: {
        Args: { p_company: string; p_sesion: string; p_monto: number; p_moneda?: string | null; p_partes?: number | null }
        Returns: { order_id: Json; devolver: Json; public_token: Json | undefined; amount: Json | undefined } | null
      }
      contactos_de_clientes: {
        Args: { p_pestana: string; p_grupo: string; p_busca: string; p_orden: string }
        Returns: { clientes: Json; negados: Json } | null
      }
      contactos_del_equipo: {
        Args: Record<PropertyKey, never>
        Returns: { user_id: string | null; email: string | null; phone: string | null }[]
      }
      contar_pregunta_ia: {
        Args: { p_company: string; p_maximo: number }
        Returns: boolean
      }
      control_del_dia: {
        Args: { p_company: string; p_fecha: string; p_branch: string }
        Returns: { anulados: Json; anulados_monto: Json; cortesias_caja_monto: Json; descuentos_monto: Json; consumo: Json; cierres: Json; caja_diferencia: Json; actos: Json } | null
      }
      corregir_turno: {
        Args: { p_turno: string; p_clock_in: string; p_clock_out: string; p_misma_salida?: boolean | null }
        Returns: undefined
      }
      correo_mandado: {
        Args: { p_envio: string; p_correo: string }
        Returns: undefined
      }
      correo_por_mandar: {
        Args: { p_company: string; p_envio: string; p_correo: string; p_cuenta_propia: boolean }
        Returns: boolean
      }
      cotizar_de_fuera: {
        Args: { p_company: string; p_branch: string; p_tipo: string; p_items: Json; p_cupon?: string | null; p_usuario?: string | null; p_lat?: number | null; p_lng?: number | null; p_visitante?: string | null }
        Returns: { branch_id: Json; subtotal: Json; descuento: Json; motivo_descuento: Json; porcentaje: Json; envio: Json; total_a_pagar: Json; minimo: Json; falta_para_minimo: Json; cupon: Json; tiempo_min: Json; precios: Json } | null
      }
      crear_pedido_local: {
        Args: { p_branch_id: string; p_tipo: string; p_items: Json; p_clave: string; p_table_id?: string | null; p_guests?: number | null; p_notas?: string | null; p_cliente?: Json | null; p_descuento?: number | null; p_descuento_tipo?: string | null; p_descuento_motivo?: string | null; p_order_id?: string | null; p_envio?: number | null; p_nuevo_order_id?: string | null; p_batch_id?: string | null; p_creado_en?: string | null; p_folio_local?: string | null; p_device_id?: string | null; p_offline?: boolean | null }
        Returns: { order_id: Json; total: Json; discount_amount: Json; delivery_fee: Json } | null
      }
      cuenta_probada: {
        Args: { p_trabajo_ahi?: boolean | null }
        Returns: string
      }
      cuentas_de_tarjetas: {
        Args: { p_company: string }
        Returns: { config: Json | null; llaves: Json | null }[]
      }
      declarar_cierre: {
        Args: { p_branch: string; p_session: string; p_hubo: boolean }
        Returns: undefined
      }
      desglosar_gasto: {
        Args: { p_expense: string; p_proveedor: string; p_partidas: Json }
        Returns: undefined
      }
      detalle_entrega: {
        Args: { p_order_id: string }
        Returns: { cliente: Json; direccion: Json; sucursal: Json; pedido: Json; repartidor: Json } | null
      }
      devoluciones_de_pago: {
        Args: { p_company: string; p_sesion: string }
        Returns: { id: string | null; monto: number | null; con_esta: number | null }[]
      }
      dominio_demostrar: {
        Args: { p_company: string; p_host: string; p_txt: string[] }
        Returns: string
      }
      dominio_destino: {
        Args: { p_company: string }
        Returns: string
      }
      dominio_hacer_principal: {
        Args: { p_company: string; p_host: string }
        Returns: undefined
      }
      dominio_pedir: {
        Args: { p_company: string; p_host: string }
        Returns: { disputado: Json; codigo: Json } | null
      }
      dominios_tomar: {
        Args: Record<PropertyKey, never>
        Returns: { company_id: string | null; host: string | null }[]
      }
      eliminar_sucursal: {
        Args: { p_branch: string }
        Returns: undefined
      }
      eliminar_venta: {
        Args: { p_order_ids: string[]; p_justificacion: string; p_visto?: Json | null }
        Returns: { repetido: Json; sin_inventario: Json | undefined } | null
      }
      empresas_de_cuenta: {
        Args: { p_cuenta: string }
        Returns: string[]
      }
      entrega_por_liga: {
        Args: { p_company: string; p_token: string }
        Returns: { status: Json; address: Json; destino: Json; driver: Json } | null
      }
      equipo_acceso: {
        Args: { p_user: string; p_activo: boolean; p_visto?: string | null }
        Returns: undefined
      }
      equipo_borrar: {
        Args: { p_user: string; p_visto?: string | null }
        Returns: undefined
      }
      equipo_correo_ocupado: {
        Args: { p_user: string; p_email: string }
        Returns: boolean
      }
      equipo_de_alta: {
        Args: { p_alta: string }
        Returns: string
      }
      equipo_guardar: {
        Args: { p_company: string; p_user: string; p_full_name: string; p_phone: string; p_role: string; p_branches?: string[] | null }
        Returns: undefined
      }
      equipo_permitir_alta: {
        Args: { p_branch: string }
        Returns: string
      }
      equipo_permitir_cambio: {
        Args: { p_user: string; p_role: string; p_email: string; p_clave: boolean; p_visto?: string | null }
        Returns: string
      }
      equipo_quitar_sucursales: {
        Args: { p_user: string; p_branches: string[]; p_visto?: string | null }
        Returns: undefined
      }
      equipo_salir: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      estorbos_del_sitio: {
        Args: { p_branch: string }
        Returns: string[]
      }
      exigir_impresion: {
        Args: { p_host?: string | null; p_puerto?: number | null }
        Returns: undefined
      }
      favoritos_de_caja: {
        Args: { p_branch: string }
        Returns: string[]
      }
      fijar_stock: {
        Args: { p_ingredient: string; p_branch: string; p_nuevo: number; p_motivo?: string | null; p_clave?: string | null; p_visto?: number | null }
        Returns: undefined
      }
      generate_recurring_checklist_assignments: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      guardar_comandera: {
        Args: { p_branch: string; p_usa: boolean; p_ancho_mm: number; p_tipo?: string | null; p_host?: string | null; p_puerto?: number | null; p_nombre?: string | null; p_leida?: Json | null }
        Returns: undefined
      }
      guardar_diseno_ticket: {
        Args: { p_diseno: Json }
        Returns: undefined
      }
      guardar_impresora_area: {
        Args: { p_area: string; p_ancho_mm: number; p_tipo?: string | null; p_host?: string | null; p_puerto?: number | null; p_nombre?: string | null; p_leida?: Json | null }
        Returns: undefined
      }
      guardar_integracion: {
        Args: { p_company: string; p_provider: string; p_config: Json; p_llaves: Json; p_enabled: boolean }
        Returns: Json
      }
      guardar_preparado: {
        Args: { p_tipo: string; p_id: string; p_nuevo: boolean; p_nombre: string; p_unidad: string; p_rinde: number; p_costo: number; p_notas: string; p_componentes: Json; p_resultado?: string | null; p_leido?: Json | null }
        Returns: undefined
      }
      guardar_promocion: {
        Args: { p_promotion: string; p_nueva: boolean; p_datos: Json; p_ranuras: Json; p_leidas?: Json | null; p_dias_leidos?: string[] | null }
        Returns: undefined
      }
      guardar_proteinas: {
        Args: { p_product: string; p_cambios: Json; p_quitadas: string[] }
        Returns: undefined
      }
      guardar_receta: {
        Args: { p_product: string; p_lineas: Json; p_leidas?: Json | null }
        Returns: undefined
      }
      ia_permitir: {
        Args: Record<PropertyKey, never>
        Returns: string
      }
      iniciar_pago_web: {
        Args: { p_company: string; p_solicitud: Json; p_usuario: string; p_visitante: string; p_prueba_de?: string | null }
        Returns: Json
      }
      integraciones_permitir: {
        Args: Record<PropertyKey, never>
        Returns: string
      }
      is_platform_admin: {
        Args: Record<PropertyKey, never>
        Returns: boolean
      }
      kds_entrar: {
        Args: { p_branch: string; p_pin: string }
        Returns: { modo: Json; area_id: Json; area_nombre: Json; sin_expedidor: Json; token: Json } | null
      }
      kds_guardar_pin: {
        Args: { p_branch: string; p_campo: string; p_pin: string }
        Returns: undefined
      }
      kds_marcar_preparando: {
        Args: { p_order: string }
        Returns: undefined
      }
      kds_pines_admin: {
        Args: { p_branch: string }
        Returns: { areas: Json } | null
      }
      kds_reanudar: {
        Args: { p_branch: string; p_token: string }
        Returns: { modo: Json; area_id: Json; area_nombre: Json; sin_expedidor: Json } | null
      }
      kds_salir: {
        Args: { p_token: string }
        Returns: undefined
      }
      latido_comandera: {
        Args: { p_branch: string; p_device: string; p_nombre: string; p_impresora: string; p_estado: string }
        Returns: undefined
      }
      levantar_pedido_de_llamada: {
        Args: { p_pedido: Json }
        Returns: { success: Json; order_number: Json; branch_name: Json; sin_conexion: Json } | null
      }
      libro_de_clientes: {
        Args: { p_clientes?: string[] | null; p_busca?: string | null }
        Returns: { id: string | null; name: string | null; phone: string | null; email: string | null; notes: string | null; user_id: string | null; source: string | null; acepta_promos: boolean | null; created_at: string | null; addresses: Json | null; pedidos: number | null; gastado: number | null; ultimo: string | null }[]
      }
      lo_que_deja_sucursal: {
        Args: { p_branch: string }
        Returns: { cajas: Json; envios: Json; cuentas: Json; pagados: Json; por_pagar: Json; sin_sucursal: Json; sitio_sin_pedidos: Json } | null
      }
      menu_para_vender: {
        Args: Record<PropertyKey, never>
        Returns: { categorias: Json; productos: Json; proteinas: Json; armados: Json; promociones: Json } | null
      }
      mis_sucursales_inversion: {
        Args: Record<PropertyKey, never>
        Returns: { id: string | null; nombre: string | null }[]
      }
      mismo_monto: {
        Args: { p_branch: string; p_fecha: string; p_monto: number; p_categoria?: string | null }
        Returns: { nombre: string | null; lugar: string | null }[]
      }
      mover_banner: {
        Args: { p_banner: string; p_vecino: string; p_antes: boolean }
        Returns: undefined
      }
      mover_categoria: {
        Args: { p_categoria: string; p_vecina: string; p_antes: boolean }
        Returns: undefined
      }
      mp_guardar_cargos: {
        Args: { p_company: string; p_leidos: Json }
        Returns: undefined
      }
      mp_guardar_cobros: {
        Args: { p_company: string; p_leidos: Json; p_desde?: string | null }
        Returns: undefined
      }
      mp_lecturas_tomar: {
        Args: Record<PropertyKey, never>
        Returns: { empresa: string | null; desde: string | null }[]
      }
      mp_leer_desde: {
        Args: { p_company: string; p_dias: number }
        Returns: string
      }
      mp_marcar_cargo: {
        Args: { p_id: string; p_expense: string; p_ignorado: boolean; p_nota: string }
        Returns: undefined
      }
      mp_marcar_revisado: {
        Args: { p_id: string; p_nota: string; p_revisado: boolean }
        Returns: undefined
      }
      mp_permitir: {
        Args: Record<PropertyKey, never>
        Returns: string
      }
      onboarding_estado: {
        Args: Record<PropertyKey, never>
        Returns: { company_id: Json; nombre: Json; slug: Json; contact: Json; estado: Json; es_admin: Json; completado: Json; onboarding: Json } | null
      }
      onboarding_guardar: {
        Args: { p_paso: string; p_hecho?: boolean | null; p_completar?: boolean | null }
        Returns: undefined
      }
      pagina_de_clientes: {
        Args: { p_pestana: string; p_grupo: string; p_busca: string; p_orden: string; p_pagina: number; p_por_pagina: number }
        Returns: { total: Json; primero: Json; clientes: Json } | null
      }
      pago_de_regreso: {
        Args: { p_company: string; p_p: string; p_usuario: string }
        Returns: { sesion_pago: Json; order_id: Json; public_token: Json; amount: Json; pagado: Json; prueba: Json } | null
      }
      pago_sin_respuesta: {
        Args: { p_company: string; p_sesion: string }
        Returns: undefined
      }
      pagos_por_revisar: {
        Args: { p_company?: string | null }
        Returns: { empresa: string | null; sesion: string | null }[]
      }
      pagos_por_soltar: {
        Args: { p_company: string; p_usuario: string; p_solicitud: Json; p_con_tarjeta: boolean }
        Returns: string[]
      }
      panel_inversionista: {
        Args: { p_branch: string; p_mes: string }
        Returns: { sucursal: Json; mes: Json; cerrado: Json; cambio: Json; resultados: Json; serie: Json; inversion: Json } | null
      }
      partidas_de_gastos: {
        Args: { p_branch: string }
        Returns: Json
      }
      pedido_por_liga: {
        Args: { p_company: string; p_token: string }
        Returns: Json
      }
      pedido_que_llego: {
        Args: { p_company: string; p_llave: string }
        Returns: { order_id: Json; public_token: Json } | null
      }
      pedidos_de_cocina: {
        Args: { p_branch: string; p_pedidos?: string[] | null }
        Returns: Database['public']['Tables']['orders']['Row'][]
        SetofOptions: { from: '*'; to: 'orders'; isOneToOne: false; isSetofReturn: true }
      }
      pedidos_sin_ver: {
        Args: { p_branch: string }
        Returns: { desde: string | null }[]
      }
      pedir_en_linea: {
        Args: { p_company: string; p_solicitud: Json; p_usuario: string; p_visitante: string; p_prueba_de?: string | null }
        Returns: Json
      }
      personal_de_sucursal: {
        Args: { p_branch: string; p_todos?: boolean | null }
        Returns: string[]
      }
      pin_cancelacion_estado: {
        Args: { p_branch: string }
        Returns: { corto: Json } | null
      }
      plataforma_admin_agregar: {
        Args: { p_email: string }
        Returns: boolean
      }
      plataforma_admin_quitar: {
        Args: { p_user: string }
        Returns: undefined
      }
      plataforma_admins: {
        Args: Record<PropertyKey, never>
        Returns: Json
      }
      plataforma_auditoria: {
        Args: { p_limit: number }
        Returns: Json
      }
      plataforma_empresa: {
        Args: { p_company: string }
        Returns: { empresa: Json; metricas: Json; usuarios: Json; duenos: Json; sucursales: Json; dominios: Json; integraciones: Json; auditoria: Json } | null
      }
      plataforma_empresas: {
        Args: { p_buscar?: string | null; p_creada_desde?: string | null; p_creada_hasta?: string | null; p_orden?: string | null; p_limit?: number | null; p_offset?: number | null }
        Returns: { total: Json; rows: Json } | null
      }
      plataforma_resumen: {
        Args: Record<PropertyKey, never>
        Returns: { empresas: Json; sucursales: Json; sin_onboarding: Json; pedidos_30d: Json; pedidos_total: Json; gmv_30d: Json; gmv_total: Json; altas_por_semana: Json } | null
      }
      plataforma_verificar_dominio: {
        Args: { p_host: string; p_verificado: boolean; p_company?: string | null }
        Returns: undefined
      }
      platillos_del_sitio: {
        Args: { p_company: string; p_cual?: string | null }
        Returns: Json
      }
      produce_compound: {
        Args: { p_branch_id: string; p_result_ingredient_id: string; p_result_qty: number; p_consumptions: Json; p_notes?: string | null; p_clave?: string | null }
        Returns: undefined
      }
      push_avanzar: {
        Args: { p_company: string; p_campaign: string; p_title: string; p_body: string; p_branch: string; p_desde: string; p_hasta: string; p_enviados: number; p_muertos: string[] }
        Returns: number
      }
      push_permitir: {
        Args: { p_branch: string }
        Returns: string
      }
      push_siguientes: {
        Args: { p_company: string; p_campaign: string; p_branch: string; p_cuantos: number }
        Returns: { desde: Json; tokens: Json } | null
      }
      reabrir_partida_gasto: {
        Args: { p_item: string }
        Returns: undefined
      }
      receta_de_platillo: {
        Args: { p_product: string }
        Returns: { id: string | null; nombre: string | null; cantidad: number | null; unidad: string | null; notas: string | null }[]
      }
      reclamar_comanda: {
        Args: { p_batch: string; p_area: string; p_branch: string; p_device: string; p_ya_impresa?: boolean | null; p_pagina?: string | null; p_avisada?: boolean | null; p_renglones?: string[] | null }
        Returns: boolean
      }
      registrar_conflicto_sync: {
        Args: { p_op_id: string; p_tipo: string; p_payload: Json; p_error: string; p_branch: string }
        Returns: string
      }
      registrar_consumo_interno: {
        Args: { p_branch: string; p_kind: string; p_items: Json; p_person: string; p_reason?: string | null; p_clave?: string | null }
        Returns: { registros: Json; valor: Json } | null
      }
      registrar_dispositivo: {
        Args: { p_token: string; p_platform: string; p_company: string; p_customer: string; p_branch: string }
        Returns: undefined
      }
      registrar_dispositivo_pos: {
        Args: { p_branch: string; p_device_id: string; p_nombre: string }
        Returns: string
      }
      registrar_retiro: {
        Args: { p_withdrawal_id: string; p_session_id: string; p_monto: number; p_motivo: string; p_creado_en: string }
        Returns: string
      }
      resenas_apartar: {
        Args: { p_company: string; p_place_id: string }
        Returns: boolean
      }
      resolve_company: {
        Args: { p_host: string }
        Returns: { id: Json; slug: Json; name: Json; status: Json; timezone: Json; currency: Json; locale: Json; country: Json; tax_rate: Json; branding: Json; contact: Json; domain: Json; ofrece: Json; public_integrations: Json } | null
      }
      resolver_conflicto_sync: {
        Args: { p_id: string; p_nota: string }
        Returns: Json
      }
      resultados_periodo: {
        Args: { p_branch: string; p_desde?: string | null; p_hasta?: string | null }
        Returns: { desde: Json; hasta: Json; dias: Json; primer_gasto: Json; venta: Json; propinas: Json; cuentas: Json; insumos_gastos: Json; insumos_bodega: Json; costo_insumos: Json; utilidad_bruta: Json; nomina: Json; nomina_proporcional: Json; nomina_pendiente: Json; fijos: Json; fijos_proporcional: Json; fijos_pendiente: Json; fijos_pendientes: Json; otros_gastos: Json; otros_gastos_total: Json; comision_terminal: Json; comision_stripe: Json; costos_centrales: Json; utilidad_neta: Json; confiabilidad: Json } | null
      }
      resumen_de_gastos: {
        Args: { p_branch: string }
        Returns: { cuantos: Json; total: Json } | null
      }
      rondas_listas: {
        Args: { p_branch: string; p_desde: string }
        Returns: { ronda: string | null; lista_en: string | null; is_takeaway: boolean | null; order_type: string | null; table_number: number | null; order_number: string | null }[]
      }
      rondas_sin_registrar: {
        Args: { p_pedidos: string[] }
        Returns: { op_id: string | null; renglones: Json | null }[]
      }
      saldos_cuentas: {
        Args: { p_branch: string }
        Returns: { banco: Json; efectivo: Json; movimientos: Json; propinas: Json } | null
      }
      servicio_de_sucursal: {
        Args: { p_branch: string }
        Returns: { abre: Json; cierra: Json; cajas: Json } | null
      }
      set_pin_cancelacion: {
        Args: { p_branch: string; p_pin: string }
        Returns: undefined
      }
      site_funnel: {
        Args: { p_days: number }
        Returns: { sesiones: Json; vieron_platillo: Json; agregaron: Json; checkout: Json; compraron: Json; visitantes: Json; por_origen: Json; por_dispositivo: Json; venta: Json; platillos: Json } | null
      }
      sitio_de_regreso: {
        Args: { p_company: string; p_host: string }
        Returns: string
      }
      sitio_editor_apartar: {
        Args: { p_sitio: Json }
        Returns: undefined
      }
      sitio_editor_descartar: {
        Args: { p_visto?: string | null }
        Returns: undefined
      }
      sitio_editor_guardar: {
        Args: { p_sitio: Json; p_visto?: string | null }
        Returns: string
      }
      sitio_editor_publicar: {
        Args: { p_sitio: Json; p_visto?: string | null }
        Returns: Json
      }
      sitio_editor_restaurar: {
        Args: { p_version: string; p_visto?: string | null }
        Returns: Json
      }
      sitio_ia_apartar_seccion: {
        Args: { p_borrador: string }
        Returns: string
      }
      sitio_ia_cuota: {
        Args: Record<PropertyKey, never>
        Returns: { usadas_mes: Json; limite_mes: Json; disponible: Json; secciones_usadas: Json; secciones_limite: Json; secciones_disponible: Json } | null
      }
      sitio_ia_devolver_seccion: {
        Args: { p_uso: string }
        Returns: undefined
      }
      sitio_ia_iniciar: {
        Args: { p_borrador: string; p_etapas: Json }
        Returns: boolean
      }
      sitio_ia_publicar: {
        Args: { p_borrador: string; p_publicacion: Json; p_encima?: boolean | null }
        Returns: undefined
      }
      sitio_ia_terminar_etapa: {
        Args: { p_borrador: string; p_etapa: string; p_intento: string; p_datos?: Json | null; p_error?: string | null; p_pasajero?: boolean | null }
        Returns: boolean
      }
      sitio_ia_tomar_etapa: {
        Args: { p_borrador: string; p_etapa: string }
        Returns: { intento: Json; intentos: Json; hallazgos: Json } | null
      }
      slug_disponible: {
        Args: { p_slug: string; p_nombre?: string | null }
        Returns: { available: Json; reason: Json; suggestions: Json } | null
      }
      soltar_pago_web: {
        Args: { p_company: string; p_sesion: string }
        Returns: undefined
      }
      sucursales_del_sitio: {
        Args: { p_company: string }
        Returns: Json
      }
      sucursales_sin_conexion: {
        Args: { p_company: string }
        Returns: Json
      }
      sucursales_terminales_mp: {
        Args: Record<PropertyKey, never>
        Returns: { id: string | null; mp_terminales: string[] | null }[]
      }
      sugerir_de_fuera: {
        Args: { p_company: string; p_visitante: string }
        Returns: { pais: Json; alrededor: Json } | null
      }
      telefono_cuentas: {
        Args: { p_company: string; p_telefono: string; p_visitante: string }
        Returns: string[]
      }
      telefono_nuevo_codigo: {
        Args: { p_company: string; p_telefono: string; p_visitante: string }
        Returns: { ok: Json; error: Json | undefined; espera: Json | undefined; telefono: Json | undefined; codigo: Json | undefined; restaurante: Json | undefined } | null
      }
      telefono_oferta: {
        Args: { p_company: string }
        Returns: { activo: Json; cupon: Json } | null
      }
      telefono_probar_codigo: {
        Args: { p_company: string; p_telefono: string; p_codigo: string }
        Returns: { ok: Json; error: Json | undefined; token: Json | undefined } | null
      }
      telefono_sin_enviar: {
        Args: { p_company: string; p_telefono: string }
        Returns: undefined
      }
      terminadas_por_pagar: {
        Args: { p_branch: string }
        Returns: string[]
      }
      terminados_en_cocina: {
        Args: { p_pedidos: string[] }
        Returns: string[]
      }
      terminar_recurrente: {
        Args: { p_id: string; p_fue_error?: boolean | null }
        Returns: undefined
      }
      tiempos_cocina: {
        Args: { p_branch: string; p_desde: string; p_hasta: string }
        Returns: { limite: Json; comandas: Json; promedio: Json; minimo: Json; maximo: Json; a_tiempo: Json; horas: Json; dias: Json; productos: Json; categorias: Json; lentas: Json } | null
      }
      time_clock_punch: {
        Args: { p_branch_id: string; p_lat?: number | null; p_lng?: number | null; p_accion?: string | null; p_clave?: string | null; p_margen?: number | null }
        Returns: Json
      }
      totales_contables: {
        Args: { p_branch: string }
        Returns: { nominas: Json; fijos: Json; gastos: Json; ingresos: Json } | null
      }
      trabaja_en: {
        Args: { p_company: string; p_usuario: string }
        Returns: boolean
      }
      traspaso_cancelar: {
        Args: { p_traspaso: string; p_motivo: string }
        Returns: undefined
      }
      traspaso_recibir: {
        Args: { p_traspaso: string; p_items: Json; p_notas: string; p_corrige?: boolean | null; p_revisado?: boolean | null }
        Returns: { renglones_con_diferencia: Json } | null
      }
      ubicar_de_fuera: {
        Args: { p_company: string; p_direccion: string; p_visitante: string }
        Returns: { lugar: Json; pais: Json; alrededor: Json } | null
      }
      update_company_content: {
        Args: { p_content: Json; p_visto?: Json | null }
        Returns: Json
      }
      update_company_profile: {
        Args: { p_name?: string | null; p_branding?: Json | null; p_contact?: Json | null; p_timezone?: string | null; p_currency?: string | null; p_locale?: string | null; p_country?: string | null; p_tax_rate?: number | null }
        Returns: { name: Json; branding: Json; contact: Json; timezone: Json; currency: Json; locale: Json; country: Json; tax_rate: Json } | null
      }
      usuarios_estado: {
        Args: Record<PropertyKey, never>
        Returns: { user_id: string | null; ultimo_acceso: string | null; desactivado: boolean | null }[]
      }
      vendidos_por_producto: {
        Args: { p_desde: string }
        Returns: Json
      }
      ventas_detalladas: {
        Args: { p_branch: string; p_desde: string; p_hasta: string }
        Returns: { productos: Json; descuentos: Json; personal: Json } | null
      }
      ventas_periodo: {
        Args: { p_branches: string[]; p_desde: string; p_hasta: string }
        Returns: { dias: Json; horas: Json; metodos: Json; canales: Json } | null
      }
      void_order_item: {
        Args: { p_item_id: string; p_pin: string; p_reason: string; p_cantidad: number; p_op_id?: string | null; p_visto?: Json | null }
        Returns: Json
      }
      void_order_item_offline: {
        Args: { p_op_id: string; p_item_id: string; p_pin: string; p_reason: string; p_cantidad: number; p_client_ts: string; p_visto?: Json | null }
        Returns: { ok: Json; error: Json | undefined; hint: Json | undefined } | null
      }
    }
    Enums: { [_ in never]: never }
    CompositeTypes: { [_ in never]: never }
  }
}
