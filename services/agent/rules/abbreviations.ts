/**
 * What databases keep, for whoever reads the short names of old systems. Behind a word stand short forms that its
 * letters leave open, or that nobody would guess. Of two words that a short one may stand for, the first is meant.
 */
export const ABBREVIATIONS = {
  /** What stands before another word only */
  before: `
first fst frst, next nxt, previous prev prv, minimum min, maximum max mx, average avg, total tot ttl, gross grs, net, unit un unt, standard std stnd, extra xtra, new, old, current cur curr, actual, estimated est,
expected, planned pln, home hm, work wrk, weekend wkend wknd, weekday wkdy, safety saf sfty, maiden, federal fed, billing blng, shipping shpng, selling sell sls, purchase pur, credit cr crd cred, debit dr dbt, hourly hr, daily dly, weekly wkly wk, monthly mth, yearly ann, birth brth bir, start st str strt beg, end, due,
order ord, delivery dlv dl, payment pay pymt, paid pd, tax tx, license lic licn, registration reg regn, serial ser, manager mgr, reorder reo, lead led, vat, bank bnk, customer cust cus, invoice inv, contact cntct cntc, emergency emg, medical med, sales, water wtr, repair rep, line ln lin`,

  /** What stands after another word only */
  after: `minutes min, line ln lin dtl det detail, header hdr`,

  /** What stands by itself only, where nothing is called a name */
  alone: `first_name fst first, last_name lst last sur, line ln`,

  /** What is said of something that happens, and by itself only */
  lasting: `duration min mins`,

  /** Yes or no */
  mark: `
deleted del dlt dltd delmrk, active actv act, inactive inact, flag flg fl ind yn sw, cancelled canc cncl, paid pd, closed clsd, open, discontinued discon, obsolete obs, blocked blk, available avail avl, approved, accepted, rejected, required reqd rq,
taxable txbl, billable bill, smoker, void, locked, printed, posted, archived arch, exempt, stop, hold, refused, passed, refunded, returned, waived wvd, withdrawn, repaired, verified, estimated est, excused, notified, organic, indoor, no_show noshow, done don`,

  /** Days, and what happens on them */
  date: `
in, out, on, off, last lst, date dt dte dat ymd dttm dtm, time tm tim, start strt, end, birth_date dob bdat bdt birdat dbirth, expiry exp expir expy, due, delivery dl dlv del, departure dep dp, arrival arr ar, created crt cre cr, updated upd,
paid pd, paid_date pdt pdat pddt, shipped shp, received rcv rcvd rcd recd recv rec, ordered, opened opn open, closed cls clo clos close, joined join joi jn jon, left lv lve leave term trm, hired hir hire, returned ret rtn return back, issued iss, promised prom prm,
required req, inspection insp, service svc srv, installed inst instl, removed rmv rmvl, death, valid val, since snc snce, effective eff, from frm fro, until, appointment apt, sent snt, resolved, cancelled canc can,
completed compl comp cmp done, finished fin, ready rdy, deceased decd dead, applied appl, admission, discharge disch, renewal, approved appr, reported rpt, signed, changed chg, expected_arrival eta, actual_arrival ata, expected_departure etd, actual_departure atd,
scheduled schd sched, booked bkd bk, purchased purch, sold sld, bought buy, built, posted, acquired, collected coll col, notified ntfd, written wrt, begin beg, pickup pkup pu, period prd, planted plnt, recorded, registered reg, end_date endt, completed_date cdt cpdt, completed_time ctm cptm, joined_date jdt, left_date ldt, created_date crdt crtdt, started strtd, reviewed rvw, checked chkd, called, loss_date dol`,

  /** What is counted, measured or paid */
  number: `
amount amt am, buying_price buy, selling_price sell, labour lab labr, parts prt, total tot ttl, price prc pr px, unit_price uprc upr, cost cst, quantity qty qnt qt, balance bal baln, yield yld, discount disc dsc, percent pct pc perc, rate rt rte, value val, weight wgt wt, volume vol, length len lgth, width wdth, height hgt ht, depth,
thickness, size sz, count cnt ct, number no nr num nbr, hours hrs hr, minimum min, minutes mins, days dys, months mths mth, years yrs, age, year yr yer, month mo, week wk, tax tx, vat, fee, charge chg chrg, deposit dep depst, premium prem prm, salary slry sal, wage, pay,
limit lim lmt, credit cr crd, debit dr, capacity cap, mileage odom odo milg, miles mls mi, distance, litres ltr lit, temperature tmp temp, speed spd, pressure, net, gross grs, list lst,
stock stk qoh ohd onhand, allocated, level lvl lev, rent, interest int, commission comm, markup mkup, margin, profit, budget, estimate est, copies cpy, pieces pcs, packages pkgs, pages pgs, units, seats, score scr, points pts, rating,
terms trm, tariff trf, toll, tip, refund, fine, loss, dose, overtime ot, shares, acres, area, sales sls, due, paid pd, fuel, power, duration dur, line lin, sequence seq, latitude, longitude lon, sheets shts, trees, nights nts nt, rounds, principal prnc,
instalment instl, arrears, pallets, point pnt, deduction deduct, reading rdg, maximum max, consumption, expenses, high hgh hi, low lo, credit_limit crl crlm crlim, protein prot, fat, diameter dia diam, density dens, tons tn tns, kilos, gallons gal, barrels bbl, cases cs, opening_balance opbal, exchange_rate xrt, surcharge srchg, freight frt, handling hndl, subtotal subt sbtot, grand_total gtot, backorder bo, on_order onord, on_hand onhnd, reserved rsvd, maximum_stock maxstk, beds bd bds`,

  /** What tells things apart, or describes them */
  text: `
last lst, record rec, value val, name nm nam nme, first_name fnam fname fnm fstnam forenm forn vnam, last_name lnam lname lnm sname surname surnm surn snm nnam, code cd cod cde, description desc dsc ds dscr, text txt, type typ tp ty lob, kind knd, status sts st sta stat, category cat, class cls, group grp, title ttl,
address adr add addr ad, street strt str, city cty ct, town twn, country ctry ctr cntry, state, county, region rgn, district, postcode pcd pcde pstcd pcode zip, phone tel ph phn telno fon tl, mobile mob, fax, email eml, contact cntct con, gender sex, color colour col clr, model mdl, make mk,
brand, manufacturer mfr mfg, registration reg, plate plt, licence_plate, license lic, serial ser, remark rmk rmks rem, note nt nts, condition cond, outcome outc, passport passpt pssprt pport, purpose purp, coverage cvrg, comment cmnt, reason rsn, result, method mthd mth, reference ref, currency curr cur ccy, language lang, style sty, mode, direction dir, origin orig,
destination dest dst, location loc, position pos, priority prio pri, grade grd, quality, material, shape, surface, initials init, occupation, role rol, nationality, religion, relationship rel, breed bred, species, diagnosis, cause, fault, problem prob, symptom, medicine med, barcode brcd,
number no nr num nbr, sequence, bin, shelf, rack, zone, bay, batch, lot, seal, tag, unit uom un uni unt um, frequency freq, instructions, industry, specialty, subject, level lvl, round, season, insurance ins, source src sc, channel, operator, by, payment pay pymt, term trm, form frm, file,
certificate cert, court, contents, ingredients, skills, manager mgr, to, from frm, time tm, vin, ssn, iban, bic, isbn, ean, sku, url, imo, section sec sect, extension ext extn, warehouse whs whse wh, sample smp smpl smpm, payer pyr, village vil vill`,

  /** Who has a table */
  people: `
customer cust cus cu, client cli clt, supplier sup supp, vendor vnd, employee emp, staff stf staf, agent agt, sales_rep rep, broker, driver drv,
resident rsdnt resdt rsd, patron patr ptrn, recipient recip, mechanic mech, engineer eng, technician tech tec, operator, manager mgr, salesman slsmn slsman slm slsm slsp, teller tlr, clerk clk, worker, buyer byr, owner own,
renter rntr, patient pat pt, doctor doc dr, physician phy phys, student stu std, pupil, teacher tch, instructor instr, guardian, member mem, subscriber,
volunteer vol, player plyr, borrower, grower, consumer, attorney att, judge, traveller pax, relative, person pers, company co, partner, user usr,
carrier carr, department dept dpt, branch brch, policyholder, adjuster, holder, payer, officer ofcr, candidate, advertiser, crew, captain, pilot,
coach, surgeon, therapist, pharmacist, child chld, parent prnt, family fam, household, voter, taxpayer, claimant, defendant, witness, officer, guard,
soldier, singer, dancer, photographer, translator, gardener, butcher, fisherman, breeder, bidder, seller, lender, shareholder, investor, exhibitor,
organizer, occupant, deceased, secretary, consultant, auditor, inspector insp, examiner, fan, shop shp, farmer frm fmr farm, ward wrd, forwarder fwd fwdr, haulier haul, dealer dlr, distributor dist distr, retailer rtlr, wholesaler whsl, subcontractor subc, passenger psgr pass, guest gst, tenant tnt ten, landlord lndl, applicant appl, reader rdr, donor dnr, trainee trne, trainer trnr trn, nurse nrs, lawyer lawy, school sch schl, hotel htl, restaurant rest, clinic clin, hospital hosp, insurer ins insr`,

  /** What is there, and known by its name */
  things: `
item itm, article art, product prod prd, part prt, account acct acc, depot, warehouse whse wh whs wrh, policy pol, vehicle veh, truck trk, bus, car, van, route rte, subject sub subj sb,
stop stp, container ctr, vessel vsl, ship shp, port prt, berth, machine mach mac, equipment equip eqp, project proj, property prop, premises prms, building bldg,
room rm, floor flr, medicine drug drg, laboratory lab, test tst, class cls, course crs, hotel, book bk, title ttl, copy cpy, publication, song,
animal anml, cow, calf, field fld, orchard, variety var, fruit, meter mtr, tariff trf, code cod cd, parameter parm, rate, promotion, stock stk stck,
location loc, lens, frame frm, garment, material mat matl, paper pap, press, component comp, operation op, list, tour, destination dest, scrap, coffin,
garage, store, shop shp, office, wine wn, plot, mine, well, ticket_type, table tbl, boat, yacht, engine, unit, work_centre wrkctr, boiler, casket, chapel,
station stn, line, locker, kennel, site, color colour, bicycle bike, tractor, crane, forklift, wagon, locomotive loco, barge, mooring, marina, runway,
gate, platform, parcel pcl prcl, pallet pal, box bx, crate, cylinder, barrel, silo, barn, pond, quarry, seam, pit, rig, pipe, valve, pump, motor, battery,
tyre, cable, board, sheet sht, roll, fabric fabr, yarn, thread, leather, timber, steel, glass, stone, tile, brick, paint, chemical, gas, oil,
water wtr, food, milk mlk, bread, cake, meat, cheese, egg, grain, flour, beer, spirit, coffee, tea, dog, pig, sheep shp, chicken, bee, shrub, grave, tomb,
village, bridge, road, lake, river, beach, hut, cabin cab, tent, camp, suite, spa, gym, studio stud, exhibit exhb, painting, statue, coin, stamp, jewel,
ring, watch, dress, shoe, costume, piano, antenna, satellite, computer, printer, website, bond, share, loan_type, asset ast, ledger gl, journal,
budget_line, cost_centre, syllabus, specimen spcm, vaccine vacn, implant, organ, tooth tth, prosthesis, allergy alg, kit, uniform, weapon, badge, key,
lock, alarm, camera, instrument ins instr instm, reagent rgt reag, goods gds, sample smp smpl, ward wrd, farm frm, tank tnk, bottle btl, tool, seat st, herd hrd, ingredient ingr, recipe rcp recp, colour clr, size sz, chair chr, trailer trl trlr`,

  /** What took place or was written down */
  events: `
order ord, invoice inv, transaction txn trx trn trans, payment pymt pmt paymt pay, premium prem prm, receipt rcpt, bill, contract contr cntr cont con, agreement agr, quote quot,
estimate est, claim clm, shipment shp, delivery dlv del, booking bkg bkng, reservation rsv resv, appointment appt apt apmt, visit vis, rental rntl hire,
loan ln, lease lse, repair rep, job, work_order wo wrkord wrkorder wko, work wrk, maintenance maint mnt, inspection insp, treatment trt trtmt, vaccination vacc,
prescription rx pres scrip, exhibition exhbn exhib exh, timesheet tmsht, acquisition acqn, incident incid, complaint cmpl, enrolment, absence abs, subscription subs, event evt, ticket tkt tk, show, mark mrk, fine fn, reading rdg, charge chrg,
movement mov, formula, schedule, assignment asgn, paycheck pychk, case cas, matter, entry, history hist, target, damage dmg, cruise, waste wst, funeral,
sale sal, service svc, call cal cll, test, admission, operation, withdrawal, manifest mnfst, declaration, docking, landing, departure, arrival, crossing, charter, tow,
pickup, move, storage, auction, bid, tender, purchase, order_line, backorder, picking, packing, adjustment adj, count, stocktake, write_off, scrap,
production prodn, run, brew, bottling, blend, tasting, planting, sowing, spraying, milking, calving calvng, birth, mating, slaughter, catch, felling,
drilling, blasting, measurement meas, observation obs, experiment, analysis, calibration calib, examination, therapy, scan, xray, discharge, burial,
wedding, baptism, mass, rehearsal, performance perf, broadcast, recording, rental_line, renewal, dunning, instalment, allowance, advance, leave,
holiday hol vac, sickness, overtime, appraisal, interview, decision, trial, arrest, patrol, alarm, fire, rescue, collision, recall, warranty wrnty,
penalty, tax, assessment, valuation, remittance, cheque chk, check, exchange, trade, dividend, interest, posting, log, change, backup, feedback, request req rqst, requisition reqn, return ret rtn, sample smp smpl, result res rslt, stock_balance stkbal, batch btc btch bat, collection coll, dispatch dsp desp, journey jrn, trip trp, voyage voy, stay sty, lesson lsn less, exam exm, review rvw, audit aud, credit_note crn crnote, debit_note dbn, delivery_note dln dnote, pick_list pck, goods_receipt gr grn, transfer trf tfr xfer, consignment cons consg, commission com comm, statement stm stmt`
};
